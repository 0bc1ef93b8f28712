#include "core/game_handler.h"

Event<>& GameHandler::OnRefresh() {
    static Event<> event;
    return event;
}
Event<int, int, double>& GameHandler::OnBetChoose() {
    static Event<int, int, double> event;
    return event;
}
Event<int>& GameHandler::OnChangeIncreaseOrDecreaseBet() {
    static Event<int> event;
    return event;
}
Event<>& GameHandler::OnMaxBetClick() {
    static Event<> event;
    return event;
}
