// Objects one by one, and chains of curves.
#include "qdutilsint/legacy/indicate.h"

#include <algorithm>
#include <utility>

#include "corebase/error.h"
#include "numerix/acom.h"
#include "occtree/as_shown.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "viewkit/dss_view.h"
#include "widgetry/selection/sel_chain.h"

static bool must_lie_in_work_plane() { return acom.chain_flag != 1; }
static SEL_chain begin_chain(tag_t start, int end) { return {start, end, must_lie_in_work_plane()}; }

// ---- Chains ----
static int pick_chain_curve(const C_MSG_PTR& cue, const char* prompt, int options, bool has_room, tag_t* curve) {
    const C_MSG_PTR whole_cue = gt250(cue, C_MSG_make(prompt));
    for (;;) {
        int response;
        double position[3];
        sel_ftn_select_no_menu(&whole_cue, &options, &response, position, curve);
        if (response != RESPONSE_GIVEN) return response;
        if (has_room && (!must_lie_in_work_plane() || em19(*curve))) return response;
        gt310(std::exchange(*curve, NULL_TAG));
        if (!has_room) return RESPONSE_EXTRA;
        gt112(C_MSG_make("Curve Not on WCS Plane"));
    }
}

void b225(const C_MSG_PTR* cue, const int* options, const int* first, const int* limit, tag_t objects[],
          EM_end_s* record, int* count, int* response) {
    const SEL_saved_mask saved;
    if (!(*options & B225_keep_mask)) b124(SEL_group_of_curves);
    *count = 0;
    tag_t start = NULL_TAG;
    int leaves_by;
    do {
        *response = pick_chain_curve(*cue, "Select Chain Start", *options, *limit > 0, &start);
        if (*response != RESPONSE_GIVEN) return;
        leaves_by = em21(start, acom.pick_point);
        *record = em23(start, leaves_by);
        acom.chain_point = record->point;

        acom.end_curve = NULL_TAG;
        *response = pick_chain_curve(*cue, "Select Chain End", *options | GT_existing_mask | GT_offer_ok, true,
                                     &acom.end_curve);
        if (*response < RESPONSE_BACK || *response > RESPONSE_GIVEN)
            ERROR_internal("b225", __LINE__, "Unexpected result");
        gt310s({start, acom.end_curve});  // the walk lights up what it reaches
    } while (*response == RESPONSE_BACK);
    if (*response == RESPONSE_CANCEL || *response == RESPONSE_EXTRA) return;

    SEL_chain chain = begin_chain(start, leaves_by);
    do {
        gt311(objects[*first + (*count)++] = chain.curve());
    } while (*count < *limit && !OCC_is_same_object(chain.curve(), acom.end_curve) && sel_ftn_next_in_chain(&chain));
    *response = *count < *limit ? RESPONSE_OK : RESPONSE_EXTRA;
}

void be106_chain(QDUI_selection_s* context, const tag_t* start, const double pick[3], const tag_t* end,
                 const int* options, int* count) {
    SEL_set_defaults(context, GIT_GCB_SINGLE_SELECTION, *options & ~GT_existing_mask);
    SEL_load_filter_from_common(&context->filter);
    context->gesture.vseq = DSS_VIEW_ask_work_vseq();

    SEL_chain chain = begin_chain(*start, em21(*start, {pick[0], pick[1], pick[2]}));
    int state = ES_first_of_chain;
    do {
        const tag_t curve = acom.chain_curve = chain.curve();
        const int enters_by = chain.end() == EM_start ? EM_end : EM_start;
        es1411({std::exchange(state, ES_next_of_chain), em23(curve, enters_by).parameter,
                em23(curve, chain.end()).parameter, curve});
        gt311(curve);
        ++*count;
    } while (!OCC_is_same_object(chain.curve(), *end) && sel_ftn_next_in_chain(&chain));
}

// ---- Indicating ----
namespace {
class Indication {
public:
    Indication(const C_MSG_PTR& cue, int options, int limit)
        : m_cue(cue), m_options(options | GT_offer_extra | GT_offer_ok), m_limit(std::min(limit, acom_most_objects)) {}

    int run() {
        acom.objects.clear();
        for (;;) {
            const int response = room() > 0 ? indicate() : confirm_full_list();
            if (response == RESPONSE_BACK && m_objects.empty()) return response;
            if (response == RESPONSE_BACK) take_back(std::exchange(m_before_last_step, 0));
            if (response == RESPONSE_CANCEL) take_back(0);
            if (response != RESPONSE_OK && response != RESPONSE_CANCEL) continue;
            acom.objects = m_objects;
            return response;
        }
    }

private:
    int count() const { return static_cast<int>(m_objects.size()); }
    int room() const { return m_limit - count(); }

    int indicate() {
        const C_MSG_PTR cue = gt250(m_cue, nledit("Indicate object %I", count() + 1), C_MSG_make("Chaining"));
        int response;
        double position[3];
        tag_t object;
        sel_ftn_select_no_menu(&cue, &m_options, &response, position, &object);
        if (response == RESPONSE_EXTRA) return add_chain();
        if (response != RESPONSE_GIVEN) return response;
        if (m_objects.empty()) selpck = acom.pick_point;
        m_before_last_step = count();
        m_objects.push_back(object);
        return response;
    }
    int add_chain() {
        const int options = (m_options & ~GT_offer_extra) | GT_no_name_field, first = count(), limit = room();
        int length, response;
        EM_end_s record;
        m_objects.resize(m_limit);
        b225(&m_cue, &options, &first, &limit, m_objects.data(), &record, &length, &response);
        m_objects.resize(first + length);
        gt311s(m_objects);  // the chain's picks may have been listed ones
        if (length) m_before_last_step = first;
        return response == RESPONSE_CANCEL ? RESPONSE_CANCEL : RESPONSE_GIVEN;
    }
    int confirm_full_list() const {
        int response;
        gt101(gt250(m_cue, C_MSG_make("Selection list full")), C_MSG_make_menu("Selection acceptable*"), 0, 0,
              &response);
        return response == RESPONSE_GIVEN ? RESPONSE_OK : response;
    }
    void take_back(int keep) {
        gt310s(m_objects);
        m_objects.resize(keep);
        gt311s(m_objects);  // an object may be listed twice
    }

    const C_MSG_PTR m_cue;
    const int m_options, m_limit;
    std::vector<tag_t> m_objects;
    int m_before_last_step = 0;  // how many there were; 0 after a Back, so that a second one takes all
};
}  // namespace

void b202(const C_MSG_PTR* cue, const int* options, const int* limit, int* response) {
    *response = Indication(*cue, *options, *limit).run();
}

void b102(const C_MSG_PTR* cue, const int* options, const int* limit, int* response) {
    constexpr int indicating = 3;
    acom.mode = indicating;
    acom.options = *options;
    acom.limit = *limit;
    b1271(SEL_indicated);
    if (*options & B102_also_pieces) b1261(SEL_indicated);
    b202(cue, &acom.options, &acom.limit, &acom.response);
    *response = acom.response;
}
