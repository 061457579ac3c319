#pragma once
// Changed values that the account service doesn't have yet: those that wait for the next batch, and those that were
// sent but aren't confirmed. Each table has at most one update in flight, so an older one can't overwrite a newer
// one. A changed key is marked as unsent until the service confirms it. The mark is saved, so it survives a restart.
#include "services/cloud/table_key.h"

#include <string>
#include <vector>

namespace com::plumo::saving::cloud {

class ChangeQueue {
public:
    using KeyValue = TableKey::KeyValue;

    bool IsEmpty() const { return m_KeysToSend.empty(); }
    int Count() const { return m_CurrentBatchCount; }
    // Null when there is none
    const KeyValue* Pending(const std::string& tableName, const std::string& key) const;
    bool IsInFlight(const std::string& tableName, const std::string& key) const;

    // Returns false when a change of that key is already waiting; that one takes the new value.
    bool Add(const std::string& tableName, KeyValue entry, const std::string& value);
    // Drops a waiting change, because the value is again the one that the service has
    void RemovePending(const std::string& tableName, const std::string& key);

    std::vector<TableKey> TakeBatch(); // they count as sent from now on
    void Confirm(const TableKey& reply);
    TableKey TakeSent(const std::string& tableName); // removes it from those that count as sent
    // Queues failed changes for the next batch, unless a newer value waits. They don't count towards a full batch, so
    // that they aren't sent again at once.
    void Requeue(const TableKey& failed);

private:
    void MarkSentIfDone(const std::string& key);

    std::vector<TableKey> m_KeysToSend, m_SentKeys;
    int m_CurrentBatchCount = 0;
};

} // namespace com::plumo::saving::cloud
