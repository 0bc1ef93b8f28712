#pragma once
// Knocks at a fixed address over and over, and tells when the internet comes or goes.
#include <string>

#include "engine/event.h"
#include "engine/routine.h"
#include "reserve/singleton.h"

class ConnectivityTester : public Singleton<ConnectivityTester> {
public:
    Event<bool> OnConnectivityChange;
    std::string checkIP = "9.9.9.9";  // dotted; a public name server
    int checkPort = 53;
    float recheckTime = 1, timeoutTime = 1;  // seconds
    bool InternetReachable() const { return internetReachable_; }

protected:
    void started() override;
    void lateUpdate(double seconds) override;

private:
    Routine PingCheck();
    bool internetReachable_ = false, lastFrameNetworkReachable_ = false;
};
