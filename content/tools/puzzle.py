"""Creates the meshes of a jigsaw puzzle for any picture:

    puzzle.py FOLDER COLUMNS ROWS WIDTH HEIGHT

writes for each piece, row by row from the upper left, "Piece1.mesh.json" (its second texture coordinates are those in the
picture), "Rim1" (a cream edge, for loose pieces) and "Shadow1". All have their origin in the middle of the picture. Neighbours
share the vertices of their common edge, so that the finished picture has no seams."""
import json
import math
import sys
from pathlib import Path

# Half a tab as Bezier curves from the corner to the tab's top: (along the edge, away from it), in fractions of the edge's length.
TAB = [[(0, 0), (0.2, 0), (0.46, -0.03), (0.43, 0.05)], [(0.43, 0.05), (0.38, 0.1), (0.36, 0.22), (0.5, 0.22)]]
STEPS = 7
CREAM, NIGHT = (255, 247, 230), (24, 20, 62)


def Bezier(points, t):
    u = 1 - t
    weights = (u * u * u, 3 * u * u * t, 3 * u * t * t, t * t * t)
    return tuple(sum(w * p[axis] for w, p in zip(weights, points)) for axis in (0, 1))


def Edge(a, b, side):
    """The points from a to b, without b. The tab is on the left (1), on the right (-1), or missing (0)."""
    if side == 0:
        return [a]
    half = [Bezier(curve, i / STEPS) for curve in TAB for i in range(STEPS)]
    shape = half + [(0.5, 0.22)] + [(1 - x, y) for x, y in reversed(half[1:])]
    along = (b[0] - a[0], b[1] - a[1])
    return [(round(a[0] + along[0] * x - along[1] * y * side, 3), round(a[1] + along[1] * x + along[0] * y * side, 3))
            for x, y in shape]


def Outline(column, row, columns, rows, width, height):
    """Counter-clockwise. Edges are computed from left to right or from top to bottom, so both neighbours get the same points."""
    def corner(c, r):
        return width * (c / columns - 0.5), height * (0.5 - r / rows)

    def edge(c, r, isVertical):
        isBorder = c in (0, columns) if isVertical else r in (0, rows)
        side = 0 if isBorder else 1 if (c + r) % 2 else -1
        end = (c, r + 1) if isVertical else (c + 1, r)
        return Edge(corner(c, r), corner(*end), side) + [corner(*end)]

    left, bottom = edge(column, row, True), edge(column, row + 1, False)
    right, top = edge(column + 1, row, True), edge(column, row, False)
    return left[:-1] + bottom[:-1] + right[:0:-1] + top[:0:-1]


def Cross(a, b, c):
    return (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0])


def Triangles(outline):
    """Triangulates the outline by ear clipping."""
    left, triangles = list(range(len(outline))), []
    while len(left) > 3:
        for i, middle in enumerate(left):
            before, after = left[i - 1], left[(i + 1) % len(left)]
            a, b, c = outline[before], outline[middle], outline[after]
            if Cross(a, b, c) <= 1e-9:
                continue
            others = (outline[k] for k in left if k not in (before, middle, after))
            if any(min(Cross(a, b, p), Cross(b, c, p), Cross(c, a, p)) >= -1e-9 for p in others):
                continue
            triangles += [before, middle, after]
            del left[i]
            break
        else:
            sys.exit("this outline intersects itself")
    return triangles + left


def Band(outline, rings):
    """A closed strip along the outline. Each ring is (distance outwards, opacity)."""
    count, vertices, alphas, triangles = len(outline), [], [], []
    for distance, alpha in rings:
        for i, (x, y) in enumerate(outline):
            (px, py), (nx, ny) = outline[i - 1], outline[(i + 1) % count]
            before, after = math.hypot(x - px, y - py), math.hypot(nx - x, ny - y)
            outX, outY = (y - py) / before + (ny - y) / after, (px - x) / before + (x - nx) / after
            reach = distance * 2 / max(outX * outX + outY * outY, 1)  # keeps the strip's width at corners
            vertices.append((x + outX * reach, y + outY * reach))
            alphas.append(alpha)
    for ring in range(len(rings) - 1):
        for i in range(count):
            a, b = ring * count + i, ring * count + (i + 1) % count
            triangles += [a, a + count, b, b, a + count, b + count]
    return vertices, alphas, triangles


def Write(file, vertices, triangles, **more):
    mesh = {"vertices": [[round(x, 2), round(y, 2)] for x, y in vertices], "triangles": triangles, **more}
    file.write_text(json.dumps(mesh, separators=(",", ":")))


def Main(folder, columns, rows, width, height):
    folder = Path(folder)
    folder.mkdir(parents=True, exist_ok=True)
    for number in range(columns * rows):
        outline = Outline(number % columns, number // columns, columns, rows, width, height)
        Write(folder / f"Piece{number + 1}.mesh.json", outline, Triangles(outline),
              uvs2=[[round(x / width + 0.5, 5), round(y / height + 0.5, 5)] for x, y in outline])
        vertices, alphas, triangles = Band(outline, [(-1, 0), (0, 255), (4.5, 255), (6, 0)])
        Write(folder / f"Rim{number + 1}.mesh.json", vertices, triangles, colors=[[*CREAM, a] for a in alphas])
        vertices, alphas, triangles = Band(outline, [(0, 90), (16, 0)])
        Write(folder / f"Shadow{number + 1}.mesh.json", vertices, triangles + Triangles(outline),
              colors=[[*NIGHT, a] for a in alphas])


if __name__ == "__main__":
    Main(sys.argv[1], *(int(argument) for argument in sys.argv[2:6]))
