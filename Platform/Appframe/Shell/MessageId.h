#pragma once

namespace ABL {
// One row of a table of messages. The constants are generated: MSG10160::RodIncomplete in "Registry/Messages10160.h".
struct MessageIdT {
    unsigned long number;
    int type;              // a GUI::MessageDialogC::MessageTypeT
    unsigned long answers; // 0: the caller sets keys of its own
    unsigned long application;
    unsigned short textToken;
    unsigned short helpToken;
};
} // namespace ABL
