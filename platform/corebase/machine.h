// The machine that the session runs on, and what the process takes of it.
#pragma once
#include <bit>
#include <cstdint>
#include <optional>
#include <string>

struct SYS_machine_s {
    std::string node_name{}, type{}, os_name{}, os_version{};
    std::string user{};
    int process = 0;  // ours
    int processors = 0, page_size = 0;
    std::uint64_t physical_bytes = 0;
    std::uint64_t swap_kilobytes = 0, free_swap_kilobytes = 0;  // 0: none, or not known
    bool swap_is_estimate = false;
    std::uint64_t process_bytes = 0, peak_process_bytes = 0;  // of the physical memory
    std::uint64_t address_bytes = 0, free_address_bytes = 0;  // the process's virtual address space
};
SYS_machine_s SYS_ask_machine();                                 // as it is now
void SYS_pretend_machine(std::optional<SYS_machine_s> machine);  // nothing: the real one again

enum MACH_byte_order_e : char { MACH_low_byte_first = 0, MACH_high_byte_first = 1 };
constexpr char MACH_ask_local_byte_order() {
    return std::endian::native == std::endian::little ? MACH_low_byte_first : MACH_high_byte_first;
}
