// The event loop: what happens after each step of the user.
#pragma once
#include <functional>
#include <string>

// Run once, after the user's present step; nothing is told to whoever removes one that has run.
using EVT_workproc_t = std::function<void()>;
int EVT_add_workproc(EVT_workproc_t procedure);
void EVT_remove_workproc(int id);
bool EVT_enable_workprocs(bool on);  // they wait while it is off; answers the former setting

// Called after every event until it is removed.
int EVT_add_event_cb(std::function<void()> callback);
void EVT_remove_event_cb(int id);

void EVT_finish_event();  // event callbacks, then work procedures, then the rules of dialog items

// What the present events belong to.
constexpr int EVT_usual_context = 1, EVT_modal_context = 8;
int EVT_loop_ask_current_context();
void EVT_loop_set_current_context(int context);

int EVT_loop_ask_modal_level();  // how many modal dialogs wait, one upon the other
// While the loop is blocked, nobody should start another one for a mere notice.
bool EVT_loop_is_blocked();
void EVT_loop_set_blocked(bool on);

// Takes the user's steps until nobody is there any more. Commands may call it too.
void UI_APP_event_loop();
// True while the program speaks for itself: of a step that has failed, or of quitting. The answers are no part of the
// user's work: no macro records or gives them. What fails meanwhile, the console tells in words.
bool& EVT_speaks_for_itself();
// For a catch handler: the present exception, in words for the user. What wasn't written for him is in the log.
std::string EVT_explain_exception();
