// A palette with many entries: its tab is opened and filtered, and gets another entry. So does a long history.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "corebase/cfi.h"
#include "corebase/sys.h"
#include "qdutilsint/palettes/history.h"
#include "qdutilsint/palettes/palette_window.h"
#include "userwords/user.h"
#include "widgetry/palettes/clipboard.h"

// Writes a palette of the asked length and times the opening of its tab, a filter on its names and
// a paste into it; the last benchmark does the like for the history. The file has the same path
// each time, so each benchmark writes it afresh and closes that palette before it ends. Where a
// tab has to be there already, it is opened ahead of the loop and isn't timed.
static std::string write_palette(long count) {
    std::string text = "<Palette><Presentation name='Bolts' application='All'/>\n";
    for (long i = 0; i < count; ++i) {
        const std::string number = std::to_string(i);
        text += "<PaletteEntry id='id" + number + "'><Presentation name='M" + number +
                " bolt' description='Zinc plated, in stock'><PreviewImage location='pictures/bolt" + number +
                ".png' type='PNG'/></Presentation><ObjectData class='Inferred'><Filename>bolt" + number +
                ".prt</Filename></ObjectData></PaletteEntry>\n";
    }
    const std::string file = CFI_ask_temporary_directory() + "/bolts.pax";
    CFI_replace_file(file, text + "</Palette>");
    return file;
}

static void tab_opened(benchmark::State& state) {
    const std::string file = write_palette(state.range(0));
    for (auto _ : state) {
        PAL_activate_window(PAL_open_palette_file(file.c_str()));
        benchmark::DoNotOptimize(UI_show());
        state.PauseTiming();
        // Closed while the clock stands, so that the next iteration reads the file and builds the
        // tab again.
        PAL_close_palette_file(file.c_str());
        state.ResumeTiming();
    }
}
BENCHMARK(tab_opened)->Unit(benchmark::kMillisecond)->Arg(10)->Arg(10000);

static void names_filtered(benchmark::State& state) {
    const std::string file = write_palette(state.range(0));
    PAL_activate_window(PAL_open_palette_file(file.c_str()));
    for (auto _ : state) {
        UI_do("set Filter M7");
        benchmark::DoNotOptimize(UI_show());
    }
    PAL_close_palette_file(file.c_str());
}
BENCHMARK(names_filtered)->Unit(benchmark::kMillisecond)->Arg(10)->Arg(10000);

static void entry_pasted(benchmark::State& state) {
    // Set before the clipboard is written; the 1 replaces a value that the environment already
    // has.
    setenv("XDG_CONFIG_HOME", CFI_ask_temporary_directory().c_str(), 1);  // the user keeps his own clipboard
    const std::string file = write_palette(state.range(0));
    PAL_activate_window(PAL_open_palette_file(file.c_str()));
    // Written once and pasted in each iteration. The palette therefore grows while it is measured,
    // and the argument is only the length it starts with.
    CLIPBOARD_write_text("<PaletteEntry><Presentation name='M8 bolt'/><ObjectData class='Inferred'/></PaletteEntry>");
    for (auto _ : state) {
        UI_do("popup Bolts Paste");
        benchmark::DoNotOptimize(UI_show());
    }
    PAL_close_palette_file(file.c_str());
}
BENCHMARK(entry_pasted)->Unit(benchmark::kMillisecond)->Arg(10)->Arg(10000);

// What the history adds to the opening of a part that isn't in it.
static void opened_part_recorded(benchmark::State& state) {
    setenv("XDG_CONFIG_HOME", CFI_ask_temporary_directory().c_str(), 1);
    HIST_PAL_register_palette();
    std::string text = "<Palette><Presentation name='History'/>\n";
    for (long i = 0; i < state.range(0); ++i) {
        const std::string name = "bolt" + std::to_string(i);
        // The entries differ in id, name and path but share one time of last access. The file name
        // sits in an inner ObjectData, beside that time.
        text += "<PaletteEntry id='h" + std::to_string(i) +
                "'><ObjectData class='QDHistory'><ObjectData class='Inferred'><Filename>/parts/" + name +
                ".prt</Filename></ObjectData><LastAccess day='26' month='12' year='2026' time='14:05:09'/></ObjectData>"
                "<Presentation name='" +
                name + "' pinState='1'><PreviewImage type='QDPart' location='/parts/" + name +
                ".prt'/></Presentation></PaletteEntry>\n";
    }
    // Has to be in place before the palette is activated below, so that the tab starts with these
    // entries.
    CFI_replace_file(QDS::System::GetOrvaneUserProfileFolder(true) + "/history.pax", text + "</Palette>");
    HIST_PAL_activate_history_palette();
    // Counts on through all iterations: nut1, nut2 and so on. None of these is among the bolts of
    // the file, so each one is a new entry and not a move of an old one.
    for (int opened = 0; auto _ : state) {
        const std::string name = "nut" + std::to_string(++opened), file = "/parts/" + name + ".prt";
        // Holds bare pointers into the two strings above, which live until the end of the
        // iteration.
        const HIST_PAL_item_s part{file.c_str(), name.c_str(), false};
        HIST_PAL_append_item(&part);
        benchmark::DoNotOptimize(UI_show());
    }
    MT_activate_thumbnail_list(nullptr);
}
BENCHMARK(opened_part_recorded)->Unit(benchmark::kMillisecond)->Arg(10)->Arg(10000);
