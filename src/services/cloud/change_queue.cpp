/*
 * Moves changed values through two lists of tables, the waiting ones and the sent ones. Add puts a
 * change into the first list and TakeBatch moves tables to the second; the answer to the request
 * then ends in Confirm, or in TakeSent and Requeue after a failure. A key's saved mark is set to
 * false when a change is queued and back to true once neither list holds the key.
 */
#include "services/cloud/change_queue.h"

#include "core/texts/dorizuv.h"
#include "services/cloud/cloud_saving.h"
#include "services/saving/save_manager.h"

#include <algorithm>
#include <utility>

namespace com::plumo::saving::cloud {

static void Mark(const std::string& key, bool isSent) {
    Plumo::SaveManager::Instance().Save(key + CloudSaving::IS_SENT_KEY_SUFFIX, isSent);
}

// The pointer leads into the vector, so it is valid only until a table is added to or removed from
// the list.
template <class Tables> static auto* Find(Tables& tables, const std::string& name) {
    const auto found = std::ranges::find(tables, name, &TableKey::TableName);
    return found == tables.end() ? nullptr : &*found;
}

const TableKey::KeyValue* ChangeQueue::Pending(const std::string& tableName, const std::string& key) const {
    const TableKey* table = Find(m_KeysToSend, tableName);
    return table ? table->GetKeyValue(key) : nullptr;
}

bool ChangeQueue::IsInFlight(const std::string& tableName, const std::string& key) const {
    const TableKey* table = Find(m_SentKeys, tableName);
    return table && table->ContainsKey(key);
}

bool ChangeQueue::Add(const std::string& tableName, KeyValue entry, const std::string& value) {
    TableKey* table = Find(m_KeysToSend, tableName);
    if (!table) table = &m_KeysToSend.emplace_back(TableKey{tableName, {}});
    if (KeyValue* pending = table->GetKeyValue(entry.KeyName)) {
        // Just the value is replaced: a key that goes from 3 to 4 and then to 5 stays one change,
        // counted once, with the value 5.
        pending->Value = value;
        return false;
    }
    Plumo::Dorizuv::LogFormat(
        "CloudSaving",
        "-CloudSaving- Key is different, marking for upload. Key: {0} from value: {1} to value: {2} "
        "force send: {3}",
        entry.KeyName, entry.IsEncrypted ? "..." : entry.Value, entry.IsEncrypted ? "..." : value,
        entry.ForceSend);
    const std::string key = entry.KeyName;
    entry.Value = value;
    entry.Undeclared = false;
    table->SaveKeys.push_back(std::move(entry));
    ++m_CurrentBatchCount;
    Mark(key, false); // last: saving the mark calls back into cloud saving
    return true;
}

void ChangeQueue::RemovePending(const std::string& tableName, const std::string& key) {
    if (!Pending(tableName, key)) return;
    std::erase_if(Find(m_KeysToSend, tableName)->SaveKeys,
                  [&](const KeyValue& entry) { return entry.KeyName == key; });
    // A table without changes must not stay, or IsEmpty would return false and TakeBatch would
    // hand out an empty update.
    std::erase_if(m_KeysToSend, [](const TableKey& table) { return table.SaveKeys.empty(); });
    // Requeued changes wait without being counted, so the count may already be 0 here.
    m_CurrentBatchCount = std::max(0, m_CurrentBatchCount - 1);
    MarkSentIfDone(key);
}

void ChangeQueue::MarkSentIfDone(const std::string& key) {
    const auto holds = [&](const TableKey& table) { return table.ContainsKey(key); };
    if (std::ranges::none_of(m_KeysToSend, holds) && std::ranges::none_of(m_SentKeys, holds)) Mark(key, true);
}

std::vector<TableKey> ChangeQueue::TakeBatch() {
    m_CurrentBatchCount = 0;
    std::vector<TableKey> batch;
    for (TableKey& table : std::exchange(m_KeysToSend, {})) {
        // With an update of A in flight, two waiting changes in A and three in B, the batch is B,
        // and A stays with a count of 2.
        const bool mustWait = Find(m_SentKeys, table.TableName);
        if (mustWait) m_CurrentBatchCount += int(table.SaveKeys.size());
        (mustWait ? m_KeysToSend : batch).push_back(std::move(table));
    }
    m_SentKeys.insert(m_SentKeys.end(), batch.begin(), batch.end());
    return batch;
}

void ChangeQueue::Confirm(const TableKey& reply) {
    const TableKey sent = TakeSent(reply.TableName);
    // A reply that names a key that wasn't sent confirms nothing: the keys leave the list but keep
    // their mark, and are queued again at the next start.
    const bool isOurs = std::ranges::all_of(
        reply.SaveKeys, [&](const KeyValue& entry) { return sent.ContainsKey(entry.KeyName); });
    for (const KeyValue& entry : sent.SaveKeys)
        if (isOurs) MarkSentIfDone(entry.KeyName);
}

TableKey ChangeQueue::TakeSent(const std::string& tableName) {
    // The table has to be in flight. CloudRequest passes on only a reply that names the requested
    // table, so Confirm finds it here.
    const auto sent = std::ranges::find(m_SentKeys, tableName, &TableKey::TableName);
    TableKey table = std::move(*sent);
    m_SentKeys.erase(sent);
    return table;
}

void ChangeQueue::Requeue(const TableKey& failed) {
    const int count = m_CurrentBatchCount;
    for (const KeyValue& entry : failed.SaveKeys)
        if (!Pending(failed.TableName, entry.KeyName)) Add(failed.TableName, entry, entry.Value);
    m_CurrentBatchCount = count;
}

} // namespace com::plumo::saving::cloud
