#pragma once

// Finds the templates of one table that are like a picture.

#include "classify/templates/MatchQuery.h"
#include "classify/templates/ShapeTemplates.h"

#include <vector>

struct TemplateMatch {
    const ShapeTemplate* shape;
    int distance, score; // 0 to 1000
    const ShapeTemplates* table;
    ShapePattern pattern() const { return table->patterns.at(int(shape - table->templates.data())); }
};

// How much is tried, and how far off a template may be.
struct SearchEffort {
    int slack;                    // distance beyond a template's allowance
    int fewestLeaves, mostLeaves; // of the table's tree, where it has one
    int leafProbability;          // of the best leaf's, in 512ths, that a further leaf must have
    int wantedMatches;            // further leaves are tried until there are so many
    int narrowestDash;            // pixels
};

// Adds the matches to those found before. All are of known characters, and of about the right aspect.
void Tm_SearchTable(const ShapeTemplates&, const MatchQuery&, const SearchEffort&, std::vector<TemplateMatch>&);

// Whether the template's aspect suits the picture.
bool Tm_AspectFits(const ShapeTemplate&, const MatchQuery&);
int Tm_Score(const ShapeTemplate&, int distance, int slack);
