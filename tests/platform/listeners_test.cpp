/*
 * Listeners append their letters to one string, so its text shows who heard and in which order.
 * Those without a level come before those at level 1.
 */
#include "corebase/listeners.h"

#include <gtest/gtest.h>

using Listeners = QDS::Listeners<std::function<void(std::string&)>>;

static auto say(char letter) {
    return [letter](std::string& heard) { heard += letter; };
}
static std::string tell(const Listeners& listeners) {
    std::string heard;
    listeners.tell(heard);
    return heard;
}

TEST(Listeners, HearByLevelWhileTheyAreConnected) {
    // Declared before the list and so destroyed after it: a connection has to bear that its list
    // is gone.
    QDS::Connection outlives_the_list;
    Listeners listeners;
    outlives_the_list = listeners.connect(say('a'), 1);
    QDS::Connection replaced = listeners.connect(say('b'), 1);
    {
        const QDS::Connection brief = listeners.connect(say('c'));
        EXPECT_EQ(tell(listeners), "cab");
    }
    replaced = listeners.connect(say('d'));
    EXPECT_EQ(tell(listeners), "da");
}

TEST(Listeners, ComeAndGoWhileTheyAreTold) {
    Listeners listeners;
    QDS::Connection first, second;
    // While it runs, it drops itself and the next listener and adds another. The dropped b is no
    // longer heard, and c not before the next round.
    first = listeners.connect([&](std::string& heard) {
        first = {};
        second = {};
        listeners.add(say('c'));
        heard += 'a';
    });
    second = listeners.connect(say('b'));
    EXPECT_EQ(tell(listeners), "a");
    EXPECT_EQ(tell(listeners), "c");
}
