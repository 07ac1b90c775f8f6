/*
 * Holds links for a tool that makes them as it goes, and settles their fate when the repository is
 * destroyed. Links are added, may be removed again, and stay in the model meanwhile. Destroy then
 * deletes links that nothing uses and moves the outputs of the held ones that remain to the chosen
 * layers. The search for users follows references from object to object until it meets a member of
 * a part.
 */
#include "scriptrec/link_repository.h"

#include "corebase/tags_of.h"
#include "shapeops/extract.h"
#include "spacework/so_method.h"

namespace QDS::ModlUtils {

static const OM::Class<LinkRepository, OM::TaggedObject> repository_class{"QDS::ModlUtils::LinkRepository",
                                                                          "QDS::ModlUtils", 1};

std::vector<tag_t> LinkRepository::GetLinks() const { return OM_tags_of(m_links.all()); }

void LinkRepository::RemoveLink(const FEATURE_RECORD* link) {
    // The way through the tag turns the const pointer into one that can be changed.
    auto* own = TAG_ask<FEATURE_RECORD>(OM_ask_object_tag(link));
    // The link isn't deleted yet, only noted for Destroy. One that wasn't held here is ignored, so
    // it can't be deleted by mistake.
    if (m_links.remove(own)) m_removed.add(own);
}

// By a member of a part, directly or through stubs and occurrences. The link and what it has made don't count.
static bool is_used(const OM::Object& object, const EXTRACT_link& link) {
    const SO_parms* own_method = SO_parms::Of(OM_ask_object_tag(link.GetCoordinateSystem()));
    return std::ranges::any_of(object.referrers(), [&](const OM::Referrer& user) {
        // The link and its coordinate system's method refer to these objects as their makers;
        // counting them would make each link look used.
        if (user.object == &link || user.object == own_method) return false;
        // Stubs and entities are no users in themselves, so the question is passed on to whatever
        // refers to them.
        const bool passes_on = user.object->om_class().options & OM::on_demand || dynamic_cast<RM_entity*>(user.object);
        return passes_on ? is_used(*user.object, link) : dynamic_cast<PART_member*>(user.object) != nullptr;
    });
}
static bool is_used(const EXTRACT_link& link) {
    // Others may refer to the coordinate system and not to the link, so both are searched.
    return is_used(link, link) || (link.GetCoordinateSystem() && is_used(*link.GetCoordinateSystem(), link));
}

struct LinkRepositoryOperations {
    template <class Change> static int with(tag_t tag, Change change) {
        auto* repository = TAG_ask<LinkRepository>(tag);
        if (repository) change(*repository);
        return repository ? 0 : EXTRACT_cannot_link;
    }

    static int create(tag_t part, tag_t* made) {
        *made = TAG_ask<PART_part>(part) ? OM_create_object<LinkRepository>()->tag() : NULL_TAG;
        return *made ? 0 : EXTRACT_cannot_link;
    }
    static int set_builder(tag_t tag, tag_t builder) {
        return with(tag, [&](LinkRepository& repository) { repository.builder = TAG_ask_pointer_of_tag(builder); });
    }
    static int add_link(tag_t tag, tag_t feature) {
        auto* link = TAG_ask<EXTRACT_link>(feature);
        // For a feature that is no link, the null tag makes with() answer EXTRACT_cannot_link
        // without touching the repository.
        return with(link ? tag : NULL_TAG, [&](LinkRepository& repository) {
            // Adding a link again takes back its removal; it would otherwise stand in both lists
            // and be judged twice.
            repository.m_removed.remove(link);
            repository.m_links.add(link);
        });
    }
    static int keep(tag_t tag, bool keep) {
        return with(tag, [&](LinkRepository& repository) { repository.m_keeps_unreferenced = keep; });
    }

    static void place_outputs(const LinkRepository& repository, const EXTRACT_link& link) {
        for (const tag_t output : link.GetOutputs()) {
            const int type = RM_ask_entity_type(output);
            const int layer = type == RM_solid         ? repository.solid_layer.get()
                              : type == RM_point       ? repository.point_layer.get()
                              : RM_is_curve_type(type) ? repository.curve_layer.get()
                                                       : 0;
            // A layer of 0 means leave it where it is, which also covers outputs that are neither
            // solid, point nor curve.
            if (layer > 0) ES_layer_move_entity(output, layer);
        }
    }
    static int destroy(tag_t tag) {
        return with(tag, [](LinkRepository& repository) {
            // Removed links go unless they are used, whatever m_keeps_unreferenced says; that
            // setting is for held ones. The cast relies on add_link, which takes nothing but an
            // EXTRACT_link.
            for (FEATURE_RECORD* link : repository.m_removed.all())
                if (!is_used(static_cast<EXTRACT_link&>(*link))) OM_delete_object(link);
            // GetLinks returns a vector of tags, so deleting a link doesn't disturb the loop.
            for (const tag_t held : repository.GetLinks()) {
                auto* link = TAG_ask<EXTRACT_link>(held);
                if (repository.m_keeps_unreferenced || is_used(*link))
                    place_outputs(repository, *link);
                else
                    OM_delete_object(link);
            }
            // Comes last, since the loops still read the repository's lists and layers.
            OM_delete_object(&repository);
        });
    }
};

}  // namespace QDS::ModlUtils

using Operations = QDS::ModlUtils::LinkRepositoryOperations;
const OrvaneOpen::PlexaLinkRepositoryClass OrvaneOpen::PlexaLinkRepository{
    {"OrvaneOpen.Part.CreatePlexaLinkRepository", Operations::create},
    {"OrvaneOpen.GeometricUtilities.PlexaLinkRepository.SetBuilder", Operations::set_builder},
    {"OrvaneOpen.GeometricUtilities.PlexaLinkRepository.AddLink", Operations::add_link},
    {"OrvaneOpen.GeometricUtilities.PlexaLinkRepository.SetKeepUnreferencedLinks", Operations::keep},
    {"OrvaneOpen.GeometricUtilities.PlexaLinkRepository.Destroy", Operations::destroy}};
