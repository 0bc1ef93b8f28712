#pragma once
// The form of the player's two records and the arithmetic between them: pure functions on documents. The
// synced record is the server's last copy, the deltas are the changes since. "data/record/player_fields.h"
// says what they hold.
#include <string>
#include <vector>

#include "base/json.h"

Json newPlayerRecord(double initialChips, const std::vector<std::string>& machineKeys);
Json newPlayerDeltas(const std::vector<std::string>& machineKeys);
Json newMachineRecord();
Json newMachineDeltas();

// One entry for each machine, in the order of the keys: the existing one, or a new one. Before the server's
// game data has arrived, machines that only it knows are missing there; their entries must not go.
enum class UnlistedMachines { keep, drop };
void alignMachines(Json& record, const std::vector<std::string>& machineKeys, Json (*makeNew)(),
                   UnlistedMachines unlisted);

// Takes out what has another type than play and the server count on: sent back, it would make the server
// refuse every exchange from then on.
void dropMistyped(Json& record);
// Whether a record from the server has what play relies on.
bool isValidPlayerRecord(const Json& record);
// The server's record takes the place of the local one; what it does not tell stays.
Json adoptedRecord(Json record, const Json& local);
// A stored record without what is mistyped, and with nothing missing.
Json repairedRecord(Json record);

// The number of a record: 0 when it is absent or cannot be read.
double numberOf(const Json* value);
inline double numberOf(const Json& record, std::string_view key) { return numberOf(findMember(record, key)); }
bool truthOf(const Json& record, std::string_view key);  // false when it is absent or cannot be read
void addTo(Json& record, std::string_view key, double amount, bool isWhole);

// The deltas enter the synced record; they themselves stay as they are.
void foldDeltas(Json& record, const Json& deltas);
// The server did not take `sent`: it leaves the synced record and enters the deltas again.
void revertDeltas(Json& record, Json& deltas, const Json& sent);
// The same when the synced record is the server's own and never held them.
void returnDeltas(Json& deltas, const Json& sent);

// Changes travel under a number of their own and keep it until a reply arrives: what was on its way when the
// network or the app died goes out again with all that came since, and the server leaves out what it has. So
// nothing is lost and nothing is counted twice, however an exchange ends.
Json numberedDeltas(Json deltas);
// While they are on their way, the record of the later changes holds them, in the same file.
void keepSent(Json& deltas, const Json& sent);
void forgetSent(Json& deltas);
void takeBackSent(Json& record, Json& deltas);  // when there are any

// What of the synced record travels with each exchange.
Json recordToSend(const Json& record, const std::vector<std::string>& machineKeys);
