#pragma once
// Changed values on their way to the account service: those that wait for the next batch, and those under way.
// One update of a table is under way at a time, so none overtakes. A key is marked as unsent, also for the next
// start, from its change until the service has it.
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
    const KeyValue* Waiting(const std::string& tableName, const std::string& key) const;
    bool IsUnderWay(const std::string& tableName, const std::string& key) const;

    // False when a change of that key waits already: it takes the value.
    bool Add(const std::string& tableName, KeyValue entry, const std::string& value);
    // The value is again what the service has
    void Withdraw(const std::string& tableName, const std::string& key);

    std::vector<TableKey> TakeBatch(); // under way from now on
    void Confirm(const TableKey& reply);
    TableKey TakeSent(const std::string& tableName); // under way no longer
    // For the next batch, never at once, and not where something newer waits.
    void PutBack(const TableKey& failed);

private:
    void Settle(const std::string& key);

    std::vector<TableKey> m_KeysToSend, m_SentKeys;
    int m_CurrentBatchCount = 0;
};

} // namespace com::plumo::saving::cloud
