#pragma once
// Whose records are on this device, and where. The records of the one who plays are in the two main files;
// everybody else's are set aside: a guest's as the guest copies, a social player's under the player's name.
// So nobody sees another's wallet, and nobody loses what the server has not accepted yet.
#include <string>

#include "base/json.h"
#include "data/file_set.h"

class PlayerFiles {
public:
    explicit PlayerFiles(Disk disk = currentDisk());
    static Disk& currentDisk();  // a test may put another in before the player's state is created

    // An owner is the guest or a social player's ident. Records without one are nobody's yet.
    static constexpr const char* guest = "guest";
    struct Records {
        Json data, deltas;  // null: absent
        std::string owner;
    };
    // A damaged file is kept aside and reported; the copy in the last commit takes its place.
    Records read();
    Records readAside(const std::string& owner);

    // Null data: unchanged. What was aside for the owner is outdated then, and goes.
    void write(const std::string& owner, const Json* data, const Json& deltas);
    void writeAside(const std::string& owner, const Records& records);
    void setAside(const Records& records);  // the main files go

private:
    Json readRecord(const std::string& name);

    FileSet files_;
};
