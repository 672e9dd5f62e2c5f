#include "Baselink/Loan.h"

#include "Baselink/Configurator.h"
#include "Baselink/Lender.h"
#include "Baselink/LoanPause.h"

#include <mutex>
#include <numeric>

namespace CCF {
namespace {
struct RecordLoanT {
    const LoanC* poLoan;
    std::shared_ptr<LentRecordI> poRecord;
};

struct FieldLoanT {
    const LoanC* poLoan;
    std::string strSet;
    CPI::ArchiveKeyT oKey;
    std::size_t unField;
    std::string strValue;
};

// In the order in which they were made
struct LoanListT {
    std::vector<RecordLoanT> vecRecords;
    std::vector<FieldLoanT> vecFields;
};

struct LoansT : LoanListT {
    std::mutex oMutex;
    std::vector<LoanListT*> vecPaused;
};

LoansT& GetLoans()
{
    static LoansT& oLoans = *new LoansT;
    return oLoans;
}

// Whose values the archives stored now hold
thread_local const LoanC* s_poBorrower = nullptr;

// The same for a set's file and for the copy on which it is edited
std::string GetSet(const std::string& strFile)
{
    return strFile.substr(0, strFile.rfind(".afg"));
}

std::string Join(const std::vector<std::string>& vecFields)
{
    return std::accumulate(vecFields.begin(), vecFields.end(), std::string());
}

void OverlayFields(const std::string& strSet, const CPI::ArchiveKeyT& oKey, std::vector<std::string>& vecFields)
{
    for (const FieldLoanT& o : GetLoans().vecFields) {
        if (o.strSet == strSet && o.oKey == oKey && o.unField < vecFields.size())
            vecFields[o.unField] = o.strValue;
    }
}

// The loan's latest record; null when there is none. Later loans have taken its values for the user's.
std::shared_ptr<LentRecordI> BeginGivingBack(const LoanC* poLoan)
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    auto& vecRecords = GetLoans().vecRecords;
    const auto found = std::ranges::find(vecRecords.rbegin(), vecRecords.rend(), poLoan, &RecordLoanT::poLoan);
    if (found == vecRecords.rend())
        return nullptr;
    for (auto later = found.base(); later != vecRecords.end(); ++later) {
        if (later->poRecord->GetUsers().getId() == found->poRecord->GetUsers().getId())
            found->poRecord->PutBack(later->poRecord->GetUsers());
    }
    return found->poRecord;
}

std::vector<FieldLoanT> GiveFieldsBack(const LoanC* poLoan)
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    std::vector<FieldLoanT> vecGiven;
    std::erase_if(GetLoans().vecFields, [&](const FieldLoanT& o) {
        if (o.poLoan == poLoan)
            vecGiven.push_back(o);
        return o.poLoan == poLoan;
    });
    return vecGiven;
}

void NotifyOf(const std::vector<FieldLoanT>& vecFields)
{
    for (const FieldLoanT& o : vecFields) {
        if (auto* const poConfigurator = CommonConfiguratorC::c_poInstance)
            poConfigurator->getConfigSetArchiveSubject()->Notify(static_cast<unsigned short>(o.oKey.second));
    }
}

void ForgetPaused(const LoanC* poLoan)
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    for (auto* const poPaused : GetLoans().vecPaused) {
        std::erase_if(poPaused->vecRecords, [&](const RecordLoanT& o) { return o.poLoan == poLoan; });
        std::erase_if(poPaused->vecFields, [&](const FieldLoanT& o) { return o.poLoan == poLoan; });
    }
}
} // namespace

void LoanC::Add(std::unique_ptr<LentRecordI> poRecord)
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    const auto isSame = [&](const RecordLoanT& o) { return o.poLoan == this && o.poRecord->IsSame(*poRecord); };
    if (std::ranges::none_of(GetLoans().vecRecords, isSame))
        GetLoans().vecRecords.push_back({this, std::move(poRecord)});
}

// The first store gives the file every field, also those that were at their defaults or came with a later version.
bool LoanC::Borrow(const std::function<bool()>& store, const std::function<void()>& change)
{
    if (!store())
        return false;
    change();
    struct BorrowingT {
        ~BorrowingT() { s_poBorrower = nullptr; }
    } oBorrowing;
    s_poBorrower = this;
    return store();
}

void LoanC::GiveBack()
{
    ForgetPaused(this);
    while (const auto poRecord = BeginGivingBack(this)) {
        poRecord->GiveBack();
        const std::lock_guard oGuard(GetLoans().oMutex);
        std::erase_if(GetLoans().vecRecords, [&](const RecordLoanT& o) { return o.poRecord == poRecord; });
    }
    NotifyOf(GiveFieldsBack(this));
}

struct LoanPauseC::PausedT : LoanListT {};

// From the latest on, so that each finds the values that it has set.
LoanPauseC::LoanPauseC() : m_poPaused(std::make_unique<PausedT>())
{
    auto& oLoans = GetLoans();
    LoanListT oAll;
    {
        const std::lock_guard oGuard(oLoans.oMutex);
        oAll = oLoans;
        oLoans.vecPaused.push_back(m_poPaused.get());
    }
    std::erase_if(oAll.vecRecords, [](const auto& o) { return o.poLoan->m_eOwner == LoanC::OwnerT::Instrument; });
    std::erase_if(oAll.vecFields, [](const auto& o) { return o.poLoan->m_eOwner == LoanC::OwnerT::Instrument; });
    for (auto it = oAll.vecRecords.rbegin(); it != oAll.vecRecords.rend(); ++it) {
        it->poRecord->KeepBorrowers();
        it->poRecord->GiveBack();
        const std::lock_guard oGuard(oLoans.oMutex);
        std::erase_if(oLoans.vecRecords, [&](const RecordLoanT& o) { return o.poRecord == it->poRecord; });
    }
    for (const FieldLoanT& o : oAll.vecFields)
        GiveFieldsBack(o.poLoan);
    {
        const std::lock_guard oGuard(oLoans.oMutex);
        static_cast<LoanListT&>(*m_poPaused) = oAll;
    }
    NotifyOf(oAll.vecFields);
}

LoanPauseC::~LoanPauseC()
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    std::erase(GetLoans().vecPaused, m_poPaused.get());
}

void LoanPauseC::Resume()
{
    auto& oLoans = GetLoans();
    LoanListT oAgain;
    {
        const std::lock_guard oGuard(oLoans.oMutex);
        oAgain = std::exchange(static_cast<LoanListT&>(*m_poPaused), {});
    }
    for (const RecordLoanT& o : oAgain.vecRecords) {
        o.poRecord->KeepUsers();
        {
            const std::lock_guard oGuard(oLoans.oMutex);
            oLoans.vecRecords.push_back(o);
        }
        o.poRecord->BorrowAgain();
    }
    {
        const std::lock_guard oGuard(oLoans.oMutex);
        oLoans.vecFields.insert(oLoans.vecFields.end(), oAgain.vecFields.begin(), oAgain.vecFields.end());
    }
    NotifyOf(oAgain.vecFields);
}

namespace LND {
void PutBack(ConfigBaseC& oCopy)
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    for (auto it = GetLoans().vecRecords.rbegin(); it != GetLoans().vecRecords.rend(); ++it) {
        if (it->poRecord->GetUsers().getId() == oCopy.getId())
            it->poRecord->PutBack(oCopy);
    }
}

void SetUsers(const ConfigBaseC& oRecord)
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    for (const RecordLoanT& o : GetLoans().vecRecords) {
        if (o.poRecord->GetUsers().getId() == oRecord.getId())
            o.poRecord->SetUsers(oRecord);
    }
}

void Overlay(const std::string& strFile, const CPI::ArchiveKeyT& oKey, CPI::ArchiveRecordT& oRecord)
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    if (GetLoans().vecFields.empty())
        return;
    auto vecFields = CPI::SplitFields(oRecord.strValues);
    OverlayFields(GetSet(strFile), oKey, vecFields);
    oRecord.strValues = Join(vecFields);
}

void KeepOutOfFile(const std::string& strFile, const CPI::ArchiveKeyT& oKey, CPI::ArchiveRecordT& oRecord)
{
    const std::lock_guard oGuard(GetLoans().oMutex);
    auto& vecLoans = GetLoans().vecFields;
    const auto ooStored = s_poBorrower || !vecLoans.empty() ? CPI::LoadRecord(strFile, oKey) : std::nullopt;
    if (!ooStored)
        return;
    const std::string strSet = GetSet(strFile);
    const auto vecUsers = CPI::SplitFields(ooStored->strValues);
    auto vecInForce = vecUsers, vecNew = CPI::SplitFields(oRecord.strValues);
    OverlayFields(strSet, oKey, vecInForce);
    for (std::size_t un = 0; un < std::min(vecNew.size(), vecUsers.size()); ++un) {
        const auto isOfField = [&](const FieldLoanT& o) {
            return o.strSet == strSet && o.oKey == oKey && o.unField == un;
        };
        const bool bChanged = vecNew[un] != vecInForce[un];
        if (bChanged && s_poBorrower)
            vecLoans.push_back({s_poBorrower, strSet, oKey, un, vecNew[un]});
        if (bChanged && !s_poBorrower)
            std::erase_if(vecLoans, isOfField); // the user's own choice
        else
            vecNew[un] = vecUsers[un];
    }
    oRecord.strValues = Join(vecNew);
}
} // namespace LND
} // namespace CCF
