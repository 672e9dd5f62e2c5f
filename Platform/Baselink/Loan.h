#pragma once

#include "Baselink/Config.h"

#include <functional>
#include <memory>

namespace CCF {
// A record that is lent, with the user's values
class LentRecordI {
public:
    virtual ~LentRecordI() = default;
    virtual ConfigBaseC& GetUsers() = 0;
    virtual bool IsSame(const LentRecordI&) const = 0;

    // The records are of this one's class.
    virtual void SetUsers(const ConfigBaseC&) = 0;
    virtual void PutBack(ConfigBaseC&) const = 0;

    // Activates the user's values.
    virtual void GiveBack() const = 0;

    // For a pause: takes the values in force for the borrower's, or for the user's; activates the borrower's.
    virtual void KeepBorrowers() = 0;
    virtual void KeepUsers() = 0;
    virtual void BorrowAgain() const = 0;
};

// Settings that an application borrows. Its values are in force, but the files keep the user's: these are back after
// GiveBack, at the end of the loan's life and after a power failure. What is not borrowed is changed and saved as ever.
// Loans of several applications may overlap.
class LoanC {
public:
    // Settings of the instrument itself stay borrowed when the user opens another application; see LoanPauseC.
    enum class OwnerT { Application, Instrument };

    explicit LoanC(OwnerT owner = OwnerT::Application) : m_eOwner(owner) {}
    ~LoanC() { GiveBack(); }
    LoanC(const LoanC&) = delete;
    LoanC& operator=(const LoanC&) = delete;

    // Copies what is borrowed from the user's record.
    template <class Record>
    using PutBackT = void (*)(Record& now, const Record& users);

    // A record of the active sets, or the part of it that `putBack` copies. Change and activate it as usual afterwards.
    // Borrowing the same again does nothing. For the measurement settings see NimboCore/Sensor/Loans.h.
    template <class Record>
    void Borrow(PutBackT<Record> putBack = PutAllBack<Record>)
    {
        auto poLent = std::make_unique<LentC<Record>>(putBack);
        if (poLent->oUsers.get() == CPI::RC_OK)
            Add(std::move(poLent));
    }

    // Settings in archives: `store` writes those that have been loaded, `change` sets the application's values. The
    // fields that differ then are borrowed, each until somebody stores another value in it. False: `store` failed.
    //
    //     coding.LoadData();
    //     m_oLoan.Borrow([&] { return coding.SaveData(); }, [&] { coding.SetLinework(0); });
    bool Borrow(const std::function<bool()>& store, const std::function<void()>& change);

    // The loan can be used again afterwards.
    void GiveBack();

private:
    template <class Record>
    static void PutAllBack(Record& now, const Record& users)
    {
        now = users;
    }

    template <class Record>
    struct LentC : LentRecordI {
        static_assert(std::is_base_of_v<UserConfigC<Record>, Record> ||
                          std::is_base_of_v<SystemConfigC<Record>, Record>,
                      "Name the record itself, NCF::… and not WPI::…");

        explicit LentC(PutBackT<Record> pfn) : pfnPutBack(pfn) {}
        ConfigBaseC& GetUsers() override { return oUsers; }
        bool IsSame(const LentRecordI& other) const override
        {
            const auto* const po = dynamic_cast<const LentC*>(&other);
            return po && po->pfnPutBack == pfnPutBack;
        }
        void SetUsers(const ConfigBaseC& o) override { oUsers = static_cast<const Record&>(o); }
        void PutBack(ConfigBaseC& o) const override { pfnPutBack(static_cast<Record&>(o), oUsers); }
        void GiveBack() const override { Activate(oUsers); }
        void KeepBorrowers() override { oBorrowers.get(); }
        void KeepUsers() override { oUsers.get(); }
        void BorrowAgain() const override { Activate(oBorrowers); }

        // The part that is lent
        void Activate(const Record& from) const
        {
            Record oNow;
            if (oNow.get() != CPI::RC_OK)
                return;
            const std::string strBefore = oNow.toBytes();
            pfnPutBack(oNow, from);
            if (oNow.toBytes() != strBefore)
                oNow.activate();
        }

        Record oUsers;
        Record oBorrowers;
        const PutBackT<Record> pfnPutBack;
    };

    void Add(std::unique_ptr<LentRecordI>);

    friend class LoanPauseC;

    const OwnerT m_eOwner;
};
} // namespace CCF
