/** Whether the first `row` lines of one text have more in common with the first `column` of another than with one less. */
export type HasGrown = (row: number, column: number) => boolean;

/**
 * Fills the table of the longest common subsequences of two texts, whose lines are numbered below `count`, and answers
 * questions about it, row by row from its end. Undefined where that would take too many steps.
 *
 * Each row of the table grows by nothing or one from column to column, which takes one bit, and a row follows from the one
 * before with a few operations for 32 columns at once: H. Hyyrö, "Bit-Parallel LCS-length Computation Revisited".
 * Only the last rows are kept, with copies of some before them, from which the others are found again.
 */
export function findCommonLines(
  left: Int32Array,
  right: Int32Array,
  count: number,
  maxSteps: number,
): HasGrown | undefined {
  const places = new Places(right, count);
  // Each row takes a step for each of the places of its line, and some more.
  const fewestSteps = left.reduce((steps, line) => steps + places.counts[line]!, 0);
  if (fewestSteps > maxSteps) return undefined;
  /** A column where the row grows has a 0. */
  let bits = new Uint32Array((right.length + 31) >>> 5).fill(2 ** 32 - 1);
  /** What the last steps have replaced: each word's place, then what was there. */
  const replaced = new Uint32Array(128 * bits.length + 2);
  let steps = 0;
  /** The step that each row begins with, counted from the copy before it. */
  const starts = new Uint32Array(left.length + 1);
  const copies = [{ row: 0, bits: bits.slice(), last: -1 }];
  /** The last word that has a 0. */
  let last = -1;

  const follow = (row: number) => {
    starts[row] = steps;
    let place = places.first[left[row]!]!;
    let word = 0;
    let carry = 0;
    while (place || (carry && word <= last)) {
      if (!carry || word > last) word = places.words[place]!;
      let matches = 0;
      if (place && places.words[place] === word) {
        matches = places.bits[place]!;
        place = places.next[place]!;
        if (word > last) last = word;
      }
      const before = bits[word]!;
      const sum = before + ((before & matches) >>> 0) + carry;
      carry = sum >= 2 ** 32 ? 1 : 0;
      bits[word] = sum | (before & ~matches);
      replaced[2 * steps] = word;
      replaced[2 * steps + 1] = before;
      steps++;
      word++;
    }
  };

  let allSteps = 0;
  for (let row = 0; row < left.length; row++) {
    if (2 * (steps + bits.length) > replaced.length) {
      allSteps += steps;
      if (allSteps > maxSteps) return undefined;
      steps = 0;
      copies.push({ row, bits: bits.slice(), last });
    }
    follow(row);
  }

  let reached = left.length;
  const goBack = () => {
    if (copies.at(-1)!.row === reached) {
      copies.pop();
      const copy = copies.at(-1)!;
      ({ last } = copy);
      bits = copy.bits.slice();
      steps = 0;
      for (let row = copy.row; row < reached; row++) follow(row);
    }
    reached--;
    while (steps > starts[reached]!) {
      steps--;
      bits[replaced[2 * steps]!] = replaced[2 * steps + 1]!;
    }
  };
  return (row, column) => {
    while (reached > row) goBack();
    return ((bits[(column - 1) >>> 5]! >>> ((column - 1) & 31)) & 1) === 0;
  };
}

/** Where a text has each line: a list of words with a bit for each column, from the first to the last. 0 ends a list. */
class Places {
  /** How many words each line's list has. */
  readonly counts: Int32Array;
  readonly first: Int32Array;
  readonly words: Int32Array;
  readonly bits: Int32Array;
  readonly next: Int32Array;

  constructor(lines: Int32Array, count: number) {
    this.counts = new Int32Array(count);
    this.first = new Int32Array(count);
    this.words = new Int32Array(lines.length + 1);
    this.bits = new Int32Array(lines.length + 1);
    this.next = new Int32Array(lines.length + 1);
    let places = 0;
    for (let column = lines.length - 1; column >= 0; column--) {
      const line = lines[column]!;
      const word = column >>> 5;
      const place = this.first[line]!;
      if (place && this.words[place] === word) {
        this.bits[place]! |= 1 << (column & 31);
        continue;
      }
      places++;
      this.words[places] = word;
      this.bits[places] = 1 << (column & 31);
      this.next[places] = place;
      this.first[line] = places;
      this.counts[line]!++;
    }
  }
}
