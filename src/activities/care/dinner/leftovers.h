#pragma once
// What stays on the plate when somebody has bitten into a dish: nothing floats, and no thin shred is left standing.
//
// The dish is its checkpoints, a grid. Each piece of it, as it was served, stands on its own lowest part; what no longer
// hangs together with such a foot would fall.
#include "engine/objects/vectors.h"

#include <functional>
#include <vector>

namespace Plumo {

class CanvasEvaluation;

class Leftovers {
public:
    void Serve(const CanvasEvaluation& dish); // whole
    // The checkpoints that would fall now, column by column from the bottom.
    std::vector<engine::Vector2> Hanging(const CanvasEvaluation& dish) const;
    // Those that were eaten, with all around them, since the last question; in the same order.
    std::vector<engine::Vector2> Bare(const CanvasEvaluation& dish);

private:
    using Cell = glm::ivec2;
    using Piece = std::vector<int>; // checkpoints

    int& IndexAt(Cell cell) { return m_Index[size_t(cell.x * m_Size.y + cell.y)]; }
    template <class Visit> void Around(int point, int reach, Visit visit) const;
    std::vector<Piece> Pieces(const std::function<bool(int)>& isPart) const;

    std::vector<Cell> m_Cells; // of the checkpoints
    Cell m_Size{0};
    std::vector<int> m_Index; // of the checkpoints, by cell
    std::vector<bool> m_IsFoot, m_IsBare;
};

} // namespace Plumo
