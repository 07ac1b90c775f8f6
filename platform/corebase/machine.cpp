#include "corebase/machine.h"

#include <pwd.h>
#include <sys/resource.h>
#include <sys/sysinfo.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

constexpr std::uint64_t kilobyte = 1024, user_address_space = std::uint64_t{1} << 47;

static std::optional<SYS_machine_s> pretended;
void SYS_pretend_machine(std::optional<SYS_machine_s> machine) { pretended = std::move(machine); }

static std::string ask_user() {
    const passwd* entry = getpwuid(getuid());
    return entry ? entry->pw_name : std::to_string(getuid());
}

static void ask_process_memory(SYS_machine_s& machine) {
    rlimit limit{.rlim_cur = RLIM_INFINITY, .rlim_max = RLIM_INFINITY};
    getrlimit(RLIMIT_AS, &limit);
    machine.address_bytes = std::min<std::uint64_t>(limit.rlim_cur, user_address_space);

    std::ifstream status("/proc/self/status");
    for (std::string name, rest; status >> name && std::getline(status, rest);) {
        const std::uint64_t bytes = std::strtoull(rest.c_str(), nullptr, 10) * kilobyte;
        if (name == "VmRSS:") machine.process_bytes = bytes;
        if (name == "VmHWM:") machine.peak_process_bytes = bytes;
        if (name == "VmSize:")
            machine.free_address_bytes = machine.address_bytes - std::min(bytes, machine.address_bytes);
    }
}

SYS_machine_s SYS_ask_machine() {
    if (pretended) return *pretended;
    static const std::string user = ask_user();
    utsname names{};
    uname(&names);
    struct sysinfo memory {};
    sysinfo(&memory);
    const std::uint64_t unit = memory.mem_unit;
    SYS_machine_s machine{.node_name = names.nodename,
                          .type = names.machine,
                          .os_name = names.sysname,
                          .os_version = names.release,
                          .user = user,
                          .process = getpid(),
                          .processors = get_nprocs(),
                          .page_size = getpagesize(),
                          .physical_bytes = memory.totalram * unit,
                          .swap_kilobytes = memory.totalswap * unit / kilobyte,
                          .free_swap_kilobytes = memory.freeswap * unit / kilobyte};
    ask_process_memory(machine);
    return machine;
}
