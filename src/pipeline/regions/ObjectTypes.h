#pragma once

// Types that objects have only while regions are looked for.

enum class TypeStep {
    BeforeRegions, // rulings are no zones
    AfterRegions   // every zone is an ordinary one
};

void Pg_NormaliseObjectTypes(TypeStep);
