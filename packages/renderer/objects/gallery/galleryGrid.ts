/** Between the cards, in pixels. */
export const GALLERY_GAP = 12;
/** A card is at least as wide; what is left over is shared by all of a row. */
const GALLERY_CARD_WIDTH = 168;
const columnsBeforeMeasured = 4;

/** How many cards stand side by side in a grid of this width. */
export function galleryColumnCount(width: number, cardWidth = GALLERY_CARD_WIDTH, gap = GALLERY_GAP): number {
  if (!(width > 0 && Number.isFinite(width))) return columnsBeforeMeasured;
  return Math.max(1, Math.floor((width + gap) / (cardWidth + gap)));
}

interface GridMove {
  key: string;
  /** Of the card that has the focus; -1 before there was one. */
  index: number;
  columns: number;
  count: number;
  /** A Page key moves by so many rows. */
  pageRows?: number;
}

/** The card that a key leads to; undefined when the key does not move. The end of a row leads to the next one. */
export function nextGridIndexForKey({
  key,
  index,
  columns,
  count,
  pageRows = 3,
}: GridMove): number | undefined {
  if (count <= 0) return undefined;
  const steps = new Map([
    ['ArrowRight', 1],
    ['ArrowLeft', -1],
    ['ArrowDown', columns],
    ['ArrowUp', -columns],
    ['PageDown', columns * pageRows],
    ['PageUp', -columns * pageRows],
    ['Home', -count],
    ['End', count],
  ]);
  const step = steps.get(key);
  if (step === undefined) return undefined;
  return Math.min(Math.max(index + step, 0), count - 1);
}
