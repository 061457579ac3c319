#pragma once
// Finds what must go along with a bite: parts of the dish that have lost their support, and thin shreds.
//
// The dish is the grid of its checkpoints. Each connected piece of the whole dish has a foot, its lowest part. What is no
// longer connected to a foot would fall.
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
    // The checkpoints that were eaten since the last call, together with all their neighbours; in the same order.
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
