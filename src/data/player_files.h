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

    struct Records {
        Json data, deltas;  // null: absent
    };
    // Damaged files are kept aside and reported; then they count as absent.
    Records read();
    // Null: unchanged.
    void write(const Json* data, const Json* deltas);

    // An owner is the guest or a social player's ident. Records without one are nobody's yet.
    static constexpr const char* guest = "guest";
    static std::string ownerOf(const Json& data);
    static void setOwner(Json& data, const std::string& owner);

    void setAside(const std::string& owner);
    bool isAside(const std::string& owner) const;
    void takeUp(const std::string& owner, const Json& furtherDeltas);  // null: none
    Records readAside(const std::string& owner);
    void writeAside(const std::string& owner, const Records& records);

private:
    Json readRecord(const std::string& name);

    FileSet files_;
};
