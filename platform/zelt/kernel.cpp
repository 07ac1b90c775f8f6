// Crashes of the kernel as errors, and the texts of error codes.
#include "kernel.h"

#include <Standard_ProgramError.hxx>
#include <csignal>

#include "corebase/error.h"
#include "corebase/error_texts.h"

namespace QDS::Zelt {

constexpr int faults[] = {SIGSEGV, SIGBUS, SIGFPE};
static struct sigaction former[NSIG];

static void on_fault(int signal, siginfo_t*, void*) {
    if (Standard_ErrorHandler::IsInTryBlock())
        Handle(Standard_Failure)(new Standard_ProgramError("the kernel crashed"))->Jump();
    sigaction(signal, &former[signal], nullptr);  // not the kernel's: it happens again, to the program's own handler
}

Failure gave_up(const std::string& cause) {
    ERROR_lprintf("The geometric kernel gave up: %s\n", cause.c_str());
    return {kernel_failed, "The geometry cannot be computed; try other values."};
}

void catch_crashes() {
    [[maybe_unused]] static const bool once = [] {
        struct sigaction ours = {};
        ours.sa_sigaction = on_fault;
        ours.sa_flags = SA_SIGINFO | SA_NODEFER;  // the jump never returns from the handler
        for (int signal : faults) sigaction(signal, &ours, &former[signal]);
        return true;
    }();
}

static const ERROR_texts texts{{nothing_there, "The geometry asked for does not exist."},
                               {kernel_failed, "The geometric kernel could not do this."}};

}  // namespace QDS::Zelt
