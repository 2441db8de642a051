import { visibleText } from '@corvane/bridge/visibleText.ts';
import { memo, useEffect, useMemo, useState } from 'react';

/** In characters. */
const pieceLength = 20_000;
/** So many pieces are added in each frame. */
const atOnce = 4;

/**
 * A text of up to megabytes, for a place that shows its end. The browser lays out only the pieces that are in sight, and gets the
 * earlier ones little by little, so that nothing else waits for them.
 */
export function LongText({ text }: { text: string }) {
  const pieces = useMemo(() => piecesOf(text), [text]);
  const [count, setCount] = useState(1);
  useEffect(() => {
    if (count >= pieces.length) return undefined;
    const frame = requestAnimationFrame(() => setCount(count + atOnce));
    return () => cancelAnimationFrame(frame);
  }, [count, pieces]);
  const first = Math.max(0, pieces.length - count);
  return pieces.slice(first).map((piece, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: The text does not change.
    <Piece key={first + index} text={piece} />
  ));
}

const Piece = memo(({ text }: { text: string }) => (
  <div
    className="wrap-anywhere select-text whitespace-pre-wrap [content-visibility:auto]"
    // A guess for what was never in sight.
    style={{ containIntrinsicBlockSize: `auto ${Math.ceil(text.length / 80)}rem` }}
  >
    {visibleText(text)}
  </div>
));

/** Cut between lines, unless one is longer than a piece. */
function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  let start = 0;
  while (text.length - start > pieceLength) {
    const lineEnd = text.lastIndexOf('\n', start + pieceLength);
    const end = lineEnd > start ? lineEnd : start + pieceLength;
    pieces.push(text.slice(start, end));
    start = lineEnd > start ? end + 1 : end;
  }
  return [...pieces, text.slice(start)];
}
