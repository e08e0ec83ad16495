// Collects what is wrong with the assets. Each file of this tool looks after one kind of asset.
#pragma once
#include <iostream>
#include <string>
#include <string_view>

#include "engine/core/Format.h"

class Findings {
public:
    // What should hold, told in the words of the fault: Check(price > 0, "square {0} has no price", id).
    template <class... Arguments>
    void Check(bool holds, std::string_view fault, const Arguments&... arguments) {
        ++checked_;
        if (holds) return;
        ++wrong_;
        std::cout << "WRONG: " << engine::Format(fault, arguments...) << '\n';
    }

    int Checked() const { return checked_; }
    int Wrong() const { return wrong_; }

private:
    int checked_ = 0, wrong_ = 0;
};

std::string ReadCode(const std::string& file);  // without its comments, which may give examples
std::string AllCode();                          // of src/

void CheckTableForms(Findings& findings);   // rows, fields, languages: the same for every table
void CheckTables(Findings& findings);       // the rules of the game's data
void CheckTextKeys(Findings& findings);     // that the code and the templates ask for
void CheckAddresses(Findings& findings);    // that the code and the tables name
void CheckSounds(Findings& findings);       // that the tables name, in both languages
void CheckBakedSounds(Findings& findings);  // that each still says what its text says
void CheckTemplates(Findings& findings);    // that every one can be built, with all it names
void CheckFigures(Findings& findings);      // with the animations, events and sounds that belong to them
void CheckGrounds(Findings& findings);      // that the squares' pictures hide what lies below
void PrintTables();
