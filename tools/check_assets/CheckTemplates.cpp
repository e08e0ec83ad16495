#include "engine/assets/Catalogue.h"
#include "engine/ui/Template.h"
#include "Findings.h"

using namespace engine;

void CheckTemplates(Findings& findings) {
    for (const std::string& address : Catalogue::Addresses()) {
        if (Catalogue::Find(address)->kind != AssetKind::Template) continue;
        const auto problems = Template::Check(address);
        for (const std::string& problem : problems) findings.Check(false, "{0}", problem);
        if (problems.empty()) findings.Check(true, "");
    }
}
