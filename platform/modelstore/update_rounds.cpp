#include "modelstore/update_rounds.h"

#include <set>

#include "corebase/error.h"
#include "modelstore/duc.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "modelstore/update.h"

using QDS::EXP_generic;

constexpr char general_text[] = "Something depends on what it changes itself";
static auto& text = *new std::string(std::string(general_text) + ".");
static const char* decode(int, const ERROR_text_s*) { return text.c_str(); }
[[maybe_unused]] static const bool registered =
    (ERROR_register_decoder_fn(UPDATE_in_circles, 1, decode, nullptr), true);

static std::string describe_link(tag_t object) {  // nothing for what follows no other part
    const auto* expression = TAG_ask<EXP_generic>(object);
    if (expression ? !EXP_jq_has_ipe_parents(expression) : !TAG_ask<DUC_delayable>(object)) return "";
    return (expression ? EXP_get_assignment(expression) : OM_ask_user_name(object)) + " in " +
           PART_name_for_display(PART_ask_part_of_object(object));
}

// These are where the user can cut it.
int UPDATE_refuse_circle(std::span<const tag_t> going_round) {
    std::set<std::string> links;
    for (const tag_t object : going_round) links.insert(describe_link(object));
    links.erase("");
    text = general_text;
    for (const std::string& link : links) text += (link == *links.begin() ? ": " : ", ") + link;
    text += ".";
    return UPDATE_in_circles;
}
