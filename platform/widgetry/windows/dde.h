// A conversation with another program by DDE, as its client. Only Windows has that.
#pragma once
#include <chrono>
#include <functional>
#include <optional>
#include <string>

constexpr unsigned DDE_disconnected = 0x80c2;  // the transaction by which the other side hangs up

// As it stands, this is the port of this system: it starts no program that it could not talk to.
class DDE_port {
public:
    using Time = std::chrono::milliseconds;
    virtual ~DDE_port() = default;

    virtual long long StartProgram(const std::string& /*path*/) { return 0; }  // its process; 0 when it fails
    virtual void Terminate(long long /*process*/) {}
    virtual void Wait(Time) {}

    // The callback hears of the other side's transactions, while one of ours waits. Commands from there are refused.
    virtual bool Initialize(std::function<void(unsigned transaction)>) { return false; }
    virtual bool Connect(const char* /*service*/, const char* /*topic*/) { return false; }
    virtual void Uninitialize() {}  // ends the conversation, too

    virtual bool Execute(const std::string& /*command*/, Time) { return false; }
    // Empty when nothing came in time; nothing when what came can't be read.
    virtual std::optional<std::string> Request(const char* /*item*/, Time) { return std::nullopt; }
};

DDE_port& DDE_ask_port();
void DDE_set_port(DDE_port* port);  // null: this system's again
