#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Jobstore/Fwd.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Toolbox/Text.h"

#include <functional>
#include <optional>
#include <vector>

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Records of one job database, by unique id. A field that shows one of them reads no others until somebody counts them
// or walks on. When the job is opened anew, because another card was in, it shows what has that name there.
class CommonDbListIteratorC : public GUI::ListIteratorC {
public:
    enum StateT { ITS_Element = 0, ITS_NoneSelected = 1, ITS_NoElement = 7 };
    explicit CommonDbListIteratorC(ODM::DbDatabaseC*);

    // Null: the measurement job, whichever it is; with another one the list is read anew
    ODM::DbDatabaseC* GetDatabase() const;

    // Re-reads
    void SetDatabase(ODM::DbDatabaseC*);

    // Stays with the job that it has at the moment, for a screen that has opened it.
    void KeepDatabase() { m_poDatabase = GetDatabase(); }

    bool Advance() override;
    bool StepBack() override;
    void Reset(bool toEnd) override;
    bool IsAtBegin() const override;
    bool IsAtEnd() const override;
    bool IsEmpty() const override;
    unsigned long GetItemCount() const override;
    const StringC& GetUniqueStr() const override;
    long GetPosition() const override;
    bool SetPosition(unsigned long index) override;

    // An empty text names no record: nothing is read for it, and with nearest the list begins anew
    bool Search(const StringC& text, bool nearest) final;
    bool SearchUnique(const StringC& text, bool nearest) override;

    // Read again, stay on the same record or the nearest
    void Refresh() override;

    // The list's "<None>" entry
    void SelectNone(bool) override;

    StateT GetState() const;

    // 0 without element, and while "<None>" is chosen
    unsigned long GetCurrentUniqueId() const;

    // To the record with this id. False: it is not in the list, the position stays
    bool GoToUniqueId(unsigned long id);

protected:
    // The unique ids in list order
    virtual void Select(std::vector<unsigned long>& ids) = 0;

    // What Search does for a name. Here it walks through the list
    virtual bool SearchName(const StringC& name, bool nearest) { return ListIteratorC::Search(name, nearest); }

    // Without reading all: this record if the list has it, or the one beside it in the list; beside 0 are the first
    // and, before it, the last. 0: there is none. Nothing: only Select can tell
    enum BesideT { BE_Itself, BE_Next, BE_Previous };
    virtual std::optional<unsigned long> Find(unsigned long /*id*/, BesideT) const { return std::nullopt; }

    // Where the list stands until somebody has chosen. 0: on its first record
    virtual unsigned long FindProposal() const { return 0; }

    // The text of the current element, read once for each; read(database, id) runs in a read transaction
    const StringC& GetCachedText(const std::function<StringC(ODM::DbDatabaseC*, unsigned long id)>& read) const;

    // Where the list stands, also while "<None>" is chosen
    unsigned long GetPlaceId() const;

private:
    enum ReadT { RD_Nothing, RD_One, RD_All };
    void Read(ReadT) const;
    void ReadAll();
    void Forget();
    bool FollowJob();
    std::optional<unsigned long> FindInJob(unsigned long id, BesideT) const;
    std::optional<unsigned long> FindBeside(BesideT) const;
    void StandOn(unsigned long id);
    bool Step(BesideT);
    unsigned long GetOpening() const;

    JobPtrC m_poDatabase;
    unsigned long m_ulOpening = 0; // of the job when its records were read
    ReadT m_eRead = RD_Nothing;
    std::vector<unsigned long> m_vecIds; // all, or the current one
    std::size_t m_unIndex = 0;
    int m_lSteps = 0; // while only one was read
    bool m_bNone = false;
    mutable unsigned long m_ulTextOf = 0;
    mutable StringC m_strText;
    mutable StringC m_strUnique;

    // The current one when the job was closed
    struct {
        unsigned long id = 0;
        StringC text;
    } m_oFormer;
};
} // namespace ABL
