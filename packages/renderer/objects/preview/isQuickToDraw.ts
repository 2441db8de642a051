/** How many shapes may come from using others again, beside those that are written down. */
const mostCopies = 20_000;

/**
 * Whether a drawing (SVG) can be shown. In a few lines, shapes can be made of others so often that the window would draw
 * for ever.
 */
export function isQuickToDraw(drawing: string): boolean {
  const { documentElement: root } = new DOMParser().parseFromString(drawing, 'image/svg+xml');
  const named = new Map([...root.querySelectorAll('[id]')].map((element) => [element.id, element]));
  const counts = new Map<Element, number>();
  /** Counts an element with those that it is made of. */
  const countShapes = (element: Element | undefined): number => {
    if (!element) return 0;
    const known = counts.get(element);
    if (known !== undefined) return known;
    // An element that is made of itself is not drawn.
    counts.set(element, 0);
    const references = [...element.attributes].flatMap(({ value }) => [...value.matchAll(/#([^\s'")]+)/g)]);
    let count = 1;
    for (const [, id = ''] of references) count += countShapes(named.get(id));
    for (const child of element.children) count += countShapes(child);
    counts.set(element, count);
    return count;
  };
  try {
    return countShapes(root) <= root.querySelectorAll('*').length + mostCopies;
  } catch {
    // The elements are made of each other deeper than this can follow.
    return false;
  }
}
