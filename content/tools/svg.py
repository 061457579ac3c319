"""Reads drawings and resolves their references, so that each can be rendered by itself.

A drawing may use
    <use href="parts/tobik.svg#head"/>          an element of a shared drawing in content/art/parts
    <use href="noto:teddy-bear" width=.../>     a drawing of the Noto library (128 x 128 when no size is given)
    <use href="noto:teddy-bear#1-3,7"/>         only some of its elements, counted from 1
and everything inside its own file. Errors have the file and the line.
"""
import difflib
import json
import re
import xml.parsers.expat
from pathlib import Path
from xml.sax.saxutils import escape, quoteattr

ROOT = Path(__file__).resolve().parents[2]
ART = ROOT / "content/art"
LIBRARY = ROOT / "node_modules/@iconify-json/noto/icons.json"

ELEMENTS = set("""a circle clipPath defs desc ellipse filter g image line linearGradient marker mask metadata path
    pattern polygon polyline radialGradient rect stop style svg switch symbol text title tspan use feBlend
    feColorMatrix feComponentTransfer feComposite feConvolveMatrix feDiffuseLighting feDisplacementMap feDistantLight
    feDropShadow feFlood feFuncA feFuncB feFuncG feFuncR feGaussianBlur feImage feMerge feMergeNode feMorphology
    feOffset fePointLight feSpecularLighting feSpotLight feTile feTurbulence""".split())
DRAWN = set("circle ellipse g image line path polygon polyline rect svg switch text use".split())
ATTRIBUTES = set("""id class style lang space transform href xmlns version x y x1 y1 x2 y2 cx cy r rx ry fx fy fr width
    height d points dx dy rotate viewBox preserveAspectRatio pathLength offset gradientUnits gradientTransform
    spreadMethod patternUnits patternContentUnits patternTransform maskUnits maskContentUnits clipPathUnits markerUnits
    markerWidth markerHeight refX refY orient filterUnits primitiveUnits in in2 result stdDeviation type values mode
    operator k1 k2 k3 k4 radius order kernelMatrix divisor bias targetX targetY edgeMode preserveAlpha surfaceScale
    diffuseConstant specularConstant specularExponent azimuth elevation z pointsAtX pointsAtY pointsAtZ
    limitingConeAngle baseFrequency numOctaves seed stitchTiles scale xChannelSelector yChannelSelector tableValues
    slope intercept amplitude exponent
    clip-path clip-rule color color-interpolation color-interpolation-filters direction display dominant-baseline
    enable-background fill fill-opacity fill-rule filter flood-color flood-opacity font font-family font-size
    font-stretch font-style font-variant font-weight image-rendering isolation letter-spacing lighting-color marker
    marker-end marker-mid marker-start mask mask-type mix-blend-mode opacity overflow paint-order shape-rendering
    stop-color stop-opacity stroke stroke-dasharray stroke-dashoffset stroke-linecap stroke-linejoin stroke-miterlimit
    stroke-opacity stroke-width text-anchor text-decoration text-rendering unicode-bidi visibility
    writing-mode""".split())


class ContentError(Exception):
    """An error in a drawing; the text has the file and the line."""


def Suggest(word, words):
    close = difflib.get_close_matches(word, words, 1)
    return f'; "{close[0]}" is meant?' if close else ""


class Node:
    def __init__(self, tag, attributes, line):
        self.tag, self.attributes, self.line, self.children = tag, attributes, line, []

    def __iter__(self):
        return (child for child in self.children if isinstance(child, Node))

    def Walk(self):
        yield self
        for child in self:
            yield from child.Walk()

    def Text(self):
        attributes = "".join(f" {name}={quoteattr(value)}" for name, value in self.attributes.items())
        inside = "".join(child.Text() if isinstance(child, Node) else escape(child) for child in self.children)
        return f"<{self.tag}{attributes}>{inside}</{self.tag}>"


class Drawing:
    """One file as written, with its elements by id."""

    def __init__(self, name, text, prefix=""):
        self.name, self.prefix, self.ids, self.warnings = name, prefix, {}, []
        self.root = self.Parse(text)
        for node in self.root.Walk():
            self.Check(node)

    def Fail(self, node, what):
        raise ContentError(f"{self.name}:{node.line}: {what}")

    def Parse(self, text):
        parser = xml.parsers.expat.ParserCreate()
        above = [Node("", {}, 1)]

        def Start(tag, attributes):
            node = Node(tag, attributes, parser.CurrentLineNumber)
            above[-1].children.append(node)
            above.append(node)

        parser.StartElementHandler = Start
        parser.EndElementHandler = lambda tag: above.pop()
        parser.CharacterDataHandler = lambda data: above[-1].children.append(data)
        try:
            parser.Parse(text, True)
        except xml.parsers.expat.ExpatError as error:
            raise ContentError(f"{self.name}:{error.lineno}: {xml.parsers.expat.errors.messages[error.code]}") from None
        return above[0].children[0]

    def Check(self, node):
        if "id" in node.attributes:
            if node.attributes["id"] in self.ids:
                self.Fail(node, f'a second element with the id "{node.attributes["id"]}"')
            self.ids[node.attributes["id"]] = node
        if ":" in node.tag:
            return  # an editor's own elements
        if node.tag not in ELEMENTS:
            self.warnings.append(f"{self.name}:{node.line}: unknown element <{node.tag}>{Suggest(node.tag, ELEMENTS)}")
        for name in node.attributes:
            if ":" not in name and not name.startswith("data-") and name not in ATTRIBUTES:
                self.warnings.append(f'{self.name}:{node.line}: unknown attribute "{name}"{Suggest(name, ATTRIBUTES)}')


class DrawingCache:
    """The drawings that others refer to. Each is read once."""

    def __init__(self):
        self.drawings, self.library, self.files = {}, None, set()

    def Part(self, file):
        if file not in self.drawings:
            self.files.add(file)
            drawing = Drawing(str(file.relative_to(ROOT)), file.read_bytes(), f"{file.stem}.")
            for node in drawing.root.Walk():
                if node.tag == "style":
                    drawing.Fail(node, "a shared drawing can't have <style>, which would apply to other drawings; use attributes")
            self.drawings[file] = drawing
        return self.drawings[file]

    def Library(self, name):
        """The elements of a library drawing as <svg>, or None."""
        if not self.library:
            if not LIBRARY.exists():
                raise ContentError(f"the drawing library is missing: run npm ci in {ROOT}")
            self.library = json.loads(LIBRARY.read_text())
        icons, aliases = self.library["icons"], self.library["aliases"]
        while name in aliases:
            name = aliases[name]["parent"]
        if name not in icons:
            return None
        if name not in self.drawings:
            text = f'<svg xmlns:xlink="http://www.w3.org/1999/xlink">{icons[name]["body"]}</svg>'
            self.drawings[name] = Drawing(f"noto:{name}", text, f"noto.{name}.")
        return self.drawings[name]


class ExpandedDrawing:
    """A drawing with everything that it refers to. Text returns a complete SVG file."""

    def __init__(self, file, cache):
        self.cache, self.included, self.definitions, self.sources = cache, set(), [], []
        self.source = Drawing(str(file.relative_to(ROOT)) if file.is_relative_to(ROOT) else str(file),
                              file.read_bytes())
        self.sources.append(self.source)
        root = self.source.root
        if root.tag != "svg":
            self.source.Fail(root, "this isn't an <svg>")
        self.width, self.height = self.Size(root, "width"), self.Size(root, "height")
        self.anchor = root.attributes.get("data-anchor", "MIDDLE_CENTER")
        self.borders = root.attributes.get("data-borders", "")
        self.root = self.Copy(self.source, root)

    def Size(self, root, name):
        match = re.fullmatch(r"\s*(\d+(\.\d*)?)(px)?\s*", root.attributes.get(name, ""))
        if not match or float(match[1]) <= 0:
            self.source.Fail(root, f'<svg> needs a {name} in world units, such as {name}="120", '
                                    f'not "{root.attributes.get(name, "")}" (in Inkscape: the page in px)')
        return float(match[1])

    def Copy(self, drawing, node):
        copy = Node(node.tag, dict(node.attributes), node.line)
        for name, value in node.attributes.items():
            if ":" in name and not name.startswith(("xlink:", "xml:")):
                del copy.attributes[name]  # an editor's own attributes
            elif name == "id":
                copy.attributes[name] = drawing.prefix + value
            elif name in ("href", "xlink:href"):
                copy.attributes[name] = "#" + self.Resolve(drawing, node, value, copy)
            elif "url(" in value:
                copy.attributes[name] = re.sub(
                    r"url\(\s*['\"]?([^'\")]+)['\"]?\s*\)",
                    lambda match: f"url(#{self.Resolve(drawing, node, match[1], copy)})", value)
        copy.children = [self.Copy(drawing, child) if isinstance(child, Node) else child for child in node.children
                         if isinstance(child, str) or ":" not in child.tag]
        return copy

    def Resolve(self, drawing, node, reference, user):
        """Adds the referenced element to this drawing and returns its id."""
        source, _, name = reference.partition("#")
        if source.startswith("noto:"):
            return self.ResolveFromLibrary(drawing, node, source[5:], name, user)
        if source:
            file = ART / "parts" / source.removeprefix("parts/")
            if not file.is_file():
                names = [f"parts/{part.name}" for part in (ART / "parts").glob("*.svg")]
                drawing.Fail(node, f'"{reference}": there is no {file.relative_to(ROOT)}{Suggest(source, names)}')
            owner = self.cache.Part(file)
        else:
            owner = drawing
        if name not in owner.ids:
            drawing.Fail(node, f'"{reference}": {owner.name} has no id "{name}"{Suggest(name, owner.ids)}')
        # Elements of the drawing itself are always included; those of others only if they are used.
        if owner.name in self.included or owner is self.source:
            return owner.prefix + name
        if owner.prefix + name not in self.included:
            self.included.add(owner.prefix + name)
            if owner not in self.sources:
                self.sources.append(owner)
            self.definitions.append(self.Copy(owner, owner.ids[name]))
        return owner.prefix + name

    def ResolveFromLibrary(self, drawing, node, name, elements, user):
        owner = self.cache.Library(name)
        if not owner:
            drawing.Fail(node, f'"noto:{name}": the library has no such drawing'
                               f'{Suggest(name, self.cache.library["icons"])}')
        for side in ("width", "height"):
            user.attributes.setdefault(side, "128")
        identity = owner.prefix + (elements or "all")
        if identity not in self.included:
            self.included |= {identity, owner.name}
            symbol = self.Copy(owner, owner.root)
            symbol.tag, symbol.attributes = "symbol", {"id": identity, "viewBox": "0 0 128 128"}
            if elements:
                group = symbol
                while len(list(group)) == 1 and next(iter(group)).tag == "g":
                    group = next(iter(group))
                group.children = self.Pick(drawing, node, elements, list(group))
            self.definitions.append(symbol)
        return identity

    @staticmethod
    def Pick(drawing, node, numbers, elements):
        picked = [child for child in elements if child.tag not in DRAWN]
        elements = [child for child in elements if child.tag in DRAWN]
        for part in numbers.split(","):
            match = re.fullmatch(r"(\d+)(?:-(\d+))?", part)
            first, last = (int(match[1]), int(match[2] or match[1])) if match else (0, 0)
            if not 1 <= first <= last <= len(elements):
                drawing.Fail(node, f'"{part}" is no valid range of its elements, which are 1 to {len(elements)}')
            picked += elements[first - 1:last]
        return picked

    def Warnings(self):
        return [warning for source in self.sources for warning in source.warnings]

    def Lines(self, holds):
        """The lines in all its files with an attribute for which holds(name, value) is true."""
        return [f"{source.name}:{node.line}" for source in self.sources for node in source.root.Walk()
                if any(holds(*attribute) for attribute in node.attributes.items())]

    def Text(self, border=0):
        """The drawing with a border around its box, in which parts outside the box are visible."""
        self.root.attributes.setdefault("overflow", "visible")
        self.root.attributes.update(x="0", y="0")
        width, height = self.width + 2 * border, self.height + 2 * border
        inside = "".join(node.Text() for node in self.definitions)
        return (f'<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" '
                f'width="{width:g}" height="{height:g}" viewBox="{-border} {-border} {width:g} {height:g}">'
                f'<defs>{inside}</defs>{self.root.Text()}</svg>')
