#include "corebase/xml_changes.h"

#include <gtest/gtest.h>

using namespace pvtbl_qdxml;

TEST(XmlChanges, OfTwoSessionsBothStay) {
    const struct {
        const char *what, *before, *mine, *theirs, *both;
    } cases[] = {
        {"values", "<e a='1' b='1' c='1' d='1'/>", "<e a='2' b='1' d='2'/>", "<e a='1' b='3' c='1' d='3'/>",
         "<e a='2' b='3' d='2'/>"},
        {"texts", "<e><f>x</f><g>x</g></e>", "<e><f>mine</f><g>x</g></e>", "<e><f>x</f><g>theirs</g></e>",
         "<e><f>mine</f><g>theirs</g></e>"},
        {"children by id", "<e><f id='1' n='a'/><f id='2' n='b'/></e>", "<e><f id='2' n='mine'/></e>",
         "<e><f id='2' n='b' m='1'/><f id='1' n='a'/></e>", "<e><f id='2' n='mine' m='1'/></e>"},
        {"added under one id", "<e><f id='f1'/></e>", "<e><f id='f1'/><f id='f2' n='mine'/><f id='f3'/></e>",
         "<e><f id='f1'/><f id='f2' n='theirs'/></e>",
         "<e><f id='f1'/><f id='f2' n='theirs'/><f id='f4' n='mine'/><f id='f3'/></e>"},
        {"added without ids", "<e><f n='1'/></e>", "<e><f n='1'/><f n='mine'/></e>", "<e><f n='1'/><f n='theirs'/></e>",
         "<e><f n='1'/><f n='theirs'/><f n='mine'/></e>"},
        {"one value, added by both", "<e/>", "<e><f>mine</f></e>", "<e><f>theirs</f></e>", "<e><f>mine</f></e>"},
        {"deleted by one, changed by the other", "<e><f id='1'/><f id='2'/><f id='3'/></e>",
         "<e><f id='2' n='mine'/></e>", "<e><f id='1' n='theirs'/><f id='3'/></e>",
         "<e><f id='1' n='theirs'/><f id='2' n='mine'/></e>"}};
    const auto tidy = [](const char* text) {
        XERCES_DOM_ctx context;
        parse_text(&context, text);
        return write_text(ask_root(&context));
    };
    for (const auto& [what, before, mine, theirs, both] : cases) {
        XERCES_DOM_ctx first, wanted, present;
        parse_text(&first, before), parse_text(&wanted, mine), parse_text(&present, theirs);
        carry_changes(ask_root(&first), ask_root(&wanted), ask_root(&present));
        EXPECT_EQ(write_text(ask_root(&present)), tidy(both)) << what;
        carry_changes(ask_root(&wanted), ask_root(&wanted), ask_root(&present));
        EXPECT_EQ(write_text(ask_root(&present)), tidy(both)) << what << ": nothing has changed since";
    }
}
