/** In characters. */
const pieceLength = 20_000;

/** A text of up to megabytes. The browser lays out only the pieces that are in sight. */
export function LongText({ text }: { text: string }) {
  return piecesOf(text).map((piece, index) => (
    <div
      // biome-ignore lint/suspicious/noArrayIndexKey: The text does not change.
      key={index}
      className="wrap-anywhere select-text whitespace-pre-wrap [content-visibility:auto]"
      // A guess for what was never in sight.
      style={{ containIntrinsicBlockSize: `auto ${Math.ceil(piece.length / 80)}rem` }}
    >
      {piece}
    </div>
  ));
}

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
