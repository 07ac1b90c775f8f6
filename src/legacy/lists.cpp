#include "qdutilsint/legacy/lists.h"

#include <climits>
#include <optional>
#include <unordered_set>
#include <utility>

#include "corebase/l10n.h"
#include "modelaid/neighbours.h"
#include "modelstore/displayable.h"
#include "numerix/acom.h"
#include "occtree/as_shown.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "undoledger/ki.h"
#include "widgetry/selection/sel_chain.h"

using Tags = std::vector<tag_t>;

static void tell(const char* message) { mtMessage("Message", {nat110(message)}); }
static void complain(const char* message) { gt112(C_MSG_make(message)); }

static void fill_list(int list, const Tags& values) {
    pxerr(KI_delivl(list), "KI_delivl");
    pxerr(KI_ptinli(list, values), "KI_ptinli");
}

namespace {

struct Call {  // the arguments that the routines share
    const C_MSG_PTR* cue;
    const int *options, *same_body;
    tag_t* body;
    int* response;
    const int* object_list;
    int* count;
    const int* body_list;
    int* body_count;
};
using Routine = decltype(&b1071);

// The loop of all three routines: what is listed is highlighted, and nothing else stays so.
class Gathering {
public:
    explicit Gathering(const Call& call)
        : m_call(call), m_same_body(*call.same_body == 1), m_options(*call.options | GT_offer_ok) {}
    virtual ~Gathering() { gt310s(m_lit_bodies); }

    void run() {
        std::optional<int> response;
        while (!response) response = step();
        const bool given = response == RESPONSE_GIVEN;
        if (!given) gt310s(std::exchange(m_objects, {}));
        if (m_touched) fill_list(*m_call.object_list, m_objects);
        const Tags bodies = ask_bodies();
        if (given) fill_list(*m_call.body_list, bodies);
        if (given && m_same_body) *m_call.body = required_body();
        *m_call.count = static_cast<int>(m_objects.size());
        *m_call.body_count = static_cast<int>(bodies.size());
        *m_call.response = *response;
    }

protected:
    using Outcome = std::optional<int>;  // the routine's response; none: the prompt comes again
    virtual int pick(tag_t* object) = 0;
    virtual Outcome choose(int) { return {}; }  // an entry of the menu, from 0
    virtual Outcome accept() = 0;               // OK
    virtual void say_nothing_new() const { tell("No new face has been selected"); }
    virtual void say_other_body() const { tell("Faces must belong to same body"); }

    C_MSG_PTR prompt(const char* format) const {
        return gt250(*m_call.cue, nledit(format, static_cast<int>(m_objects.size()) + 1));
    }
    int options() const { return m_objects.empty() ? m_options : m_options & ~GT_offer_extra; }
    int inner_options() const { return (m_options & ~GT_offer_extra) | GT_existing_mask; }
    bool is_empty() const { return m_objects.empty(); }
    tag_t required_body() const {
        if (!m_same_body) return NULL_TAG;
        return *m_call.body || is_empty() ? *m_call.body : es7009(m_objects.front());
    }

    void add(const Tags& objects) {
        const std::size_t before = m_objects.size();
        for (const tag_t object : objects) {
            const tag_t required = required_body();
            const bool is_elsewhere = required && !OCC_is_same_object(es7009(object), required);
            if (is_elsewhere || !m_listed.insert(OCC_ask_own_of_work_part(object)).second) continue;
            m_objects.push_back(object);
            m_touched = true;
            gt311(object);
        }
        if (m_objects.size() == before) say_nothing_new();
    }

    // Lets the user build a list of faces with another routine, and adds what lies around those.
    Outcome add_around_faces(Routine routine, const char* text, Tags (*around)(const Tags&)) {
        const C_MSG_PTR cue = C_MSG_make(text);
        KI_scratch_list faces, bodies;
        tag_t body = required_body();
        int options = inner_options(), response, count, body_count;
        routine(&cue, &options, m_call.same_body, &body, &response, &faces.number, &count, &bodies.number, &body_count);
        gt310s(faces.values());
        gt311s(m_objects);  // that routine knows nothing of this list
        if (response == RESPONSE_OK || response == RESPONSE_GIVEN) add(around(faces.values()));
        return pass_on_cancel(response);
    }

    Outcome add_of_bodies(const char* text, Tags (*pieces)(const Tags&)) {
        const C_MSG_PTR cue = C_MSG_make(text);
        int options = inner_options(), response, count;
        Tags bodies;
        if (m_same_body) {
            tag_t object, body;
            b1077(&cue, &options, &response, &object, &body);
            if (body && required_body() && !OCC_is_same_object(body, required_body())) {
                say_other_body();
                gt310(body);
                return {};
            }
            bodies = {body};
        } else {
            KI_scratch_list objects, list;
            b1078(&cue, &options, &response, &objects.number, &list.number, &count);
            bodies = list.values();
        }
        if (response != RESPONSE_GIVEN) return pass_on_cancel(response);
        m_lit_bodies.insert(m_lit_bodies.end(), bodies.begin(), bodies.end());
        add(pieces(bodies));
        return {};
    }

    Outcome add_of_name(const char* text, RM_solid_subtype_e subtype) {
        const C_MSG_PTR cue = C_MSG_make(text);
        const int kind = 1, flags = 2, most_characters = INT_MAX;
        std::string name;
        int length = 0, response = 0;
        at110(&cue, &kind, &flags, &most_characters, &name, &length, &response);
        if (response != RESPONSE_GIVEN) return pass_on_cancel(response);
        add(find_named(name, subtype));
        return {};
    }

    static Outcome pass_on_cancel(int response) { return response == RESPONSE_CANCEL ? Outcome(response) : Outcome(); }

    const Call m_call;
    const bool m_same_body;

private:
    Outcome step() {
        tag_t object = NULL_TAG;
        const int response = pick(&object);
        if (response >= RESPONSE_MENU) return choose(response - RESPONSE_MENU);
        if (response == RESPONSE_OK) return accept();
        if (response == RESPONSE_CANCEL || response == RESPONSE_EXTRA) return response;
        if (response == RESPONSE_GIVEN) {
            add({is_listed(object) && acom.selected_by_name ? find_next_of_name(object) : object});
            return {};
        }
        if (is_empty()) return response;
        gt310(m_objects.back());
        m_listed.erase(OCC_ask_own_of_work_part(m_objects.back()));
        m_objects.pop_back();
        return {};
    }

    bool is_listed(tag_t object) const { return m_listed.contains(OCC_ask_own_of_work_part(object)); }
    Tags find_named(const std::string& name, int subtype) const {
        Tags named = at111(name, AT_ask_search_flags(m_options));
        std::erase_if(named, [&](tag_t object) {
            return RM_ask_entity_type(object) != RM_solid || RM_ask_entity_subtype(object) != subtype;
        });
        return named;
    }
    tag_t find_next_of_name(tag_t listed) const {  // itself when there is none
        const auto* object = PART_ask_shown<QDS::DisplayableObject>(listed);
        for (const tag_t other : find_named(object->GetName(), object->GetSubtype()))
            if (!is_listed(other) && (!m_same_body || OCC_is_same_object(es7009(other), required_body()))) return other;
        return listed;
    }
    Tags ask_bodies() const {
        Tags bodies;
        std::unordered_set<tag_t> seen;
        for (const tag_t object : m_objects)
            if (const tag_t body = es7009(object); seen.insert(OCC_ask_own_of_work_part(body)).second)
                bodies.push_back(body);
        return bodies;
    }

    const int m_options;
    Tags m_objects, m_lit_bodies;
    std::unordered_set<tag_t> m_listed;  // the same as m_objects, those of the work component by their own tags
    bool m_touched = false;              // until then, the caller's list stays as it came
};

class SeedFaces : public Gathering {
public:
    using Gathering::Gathering;

protected:
    int pick_face(const char* format, const C_MSG_PTR& menu, tag_t* face) const {
        const C_MSG_PTR cue = prompt(format);
        const tag_t required = required_body();
        int all_options = options(), response, found;
        tag_t body;
        b1070(&cue, &menu, &all_options, &required, nullptr, &response, &found, face, &body);
        return response;
    }

private:
    int pick(tag_t* face) override { return pick_face("Select face %I", {}, face); }
    Outcome accept() override {
        if (!is_empty()) return RESPONSE_GIVEN;
        tell("No faces have been selected");
        return {};
    }
};

class Faces final : public SeedFaces {
public:
    using SeedFaces::SeedFaces;

private:
    enum { adjacent, in_body, of_name };
    int pick(tag_t* face) override {
        return pick_face("Select face %i", C_MSG_make_menu("All Adjacent to Face*All in Body*All of Name*"), face);
    }
    Outcome choose(int entry) override {
        if (entry == adjacent) return add_around_faces(b1071_pick_seed_faces, "Adjacent Faces*Select face", pxgtfa);
        if (entry == of_name) return add_of_name("Enter name", RM_face);
        if (!required_body()) return add_of_bodies("Faces in Body*Select body", pxgtfa);
        add(pxgtfa({required_body()}));
        return accept();
    }
    Outcome accept() override { return is_empty() ? RESPONSE_OK : RESPONSE_GIVEN; }
};

class Edges final : public Gathering {
public:
    using Gathering::Gathering;

private:
    enum { in_face, of_solid, of_name, chaining };
    int pick(tag_t* edge) override {
        const C_MSG_PTR cue = prompt("Select Edge %I");
        const C_MSG_PTR menu = C_MSG_make_menu("All in Face*All of Solid*All of Name*Edge Chaining*");
        const tag_t required = required_body();
        int all_options = options(), response;
        tag_t body;
        b1075(&cue, &menu, &all_options, &required, &response, edge, &body);
        return response;
    }
    Outcome choose(int entry) override {
        if (entry == in_face) return add_around_faces(b1071, "All Edges in Face*Select Face", pxgted);
        if (entry == of_solid) return add_of_bodies("All Edges in Solid*Select Solid", pxgted);
        if (entry == of_name) return add_of_name("Enter Name", RM_edge);
        return add_chain();
    }
    Outcome add_chain() {
        Tags chain;
        int response;
        sel_ftn_select_chain_edges(C_MSG_make("Edge Chaining"), inner_options(), &response, &chain);
        if (response != RESPONSE_GIVEN) return pass_on_cancel(response);
        if (required_body() && !OCC_is_same_object(es7009(chain.front()), required_body()))
            say_other_body();
        else
            add(chain);
        return {};
    }
    Outcome accept() override {
        gt319();
        if (!is_empty()) return RESPONSE_GIVEN;
        if (*m_call.options & GT_offer_ok) return RESPONSE_OK;
        complain("No Edges Have Been Selected");
        return {};
    }
    void say_nothing_new() const override { complain("No New Edge Has Been Selected"); }
    void say_other_body() const override { complain("Edges Must Belong to Same Solid"); }
};

}  // namespace

void b1071(const C_MSG_PTR* cue, const int* options, const int* same_body, tag_t* body, int* response,
           const int* object_list, int* count, const int* body_list, int* body_count) {
    Faces({cue, options, same_body, body, response, object_list, count, body_list, body_count}).run();
}
void b1071_pick_seed_faces(const C_MSG_PTR* cue, const int* options, const int* same_body, tag_t* body, int* response,
                           const int* object_list, int* count, const int* body_list, int* body_count) {
    SeedFaces({cue, options, same_body, body, response, object_list, count, body_list, body_count}).run();
}
void b1076(const C_MSG_PTR* cue, const int* options, const int* same_body, tag_t* body, int* response,
           const int* object_list, int* count, const int* body_list, int* body_count) {
    Edges({cue, options, same_body, body, response, object_list, count, body_list, body_count}).run();
}

void b1075(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* options, const tag_t* body, int* response,
           tag_t* edge, tag_t* its_body) {
    b120();
    b1271(SEL_edges);
    for (;;) {
        int mode = 0, by_name;
        double position[3];
        sel_ftn_select_with_menu_x(menu, cue, options, &mode, &by_name, response, position, edge);
        if (*response != RESPONSE_GIVEN) return;
        *its_body = es7009(*edge);
        if (!*body || OCC_is_same_object(*its_body, *body)) return;
        complain("All Edges Must Be From the Same Solid");
        gt310(*edge);
    }
}
