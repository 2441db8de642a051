import type { LifecycleDiffLine } from './lifecycleFixes.ts';

/** With more pairs of lines than these, looking for what they have in common would hold up the program. */
const MAX_PAIRS = 4_000_000;

/** The lines that one text has lost and another has gained. */
export function diffLines(before: string, after: string): LifecycleDiffLine[] {
  const old = linesOf(before);
  const now = linesOf(after);
  const shorter = Math.min(old.length, now.length);
  let head = 0;
  while (head < shorter && old[head] === now[head]) head++;
  let tail = 0;
  while (tail < shorter - head && old[old.length - 1 - tail] === now[now.length - 1 - tail]) tail++;
  return [
    ...as('same', old.slice(0, head)),
    ...diffMiddles(old.slice(head, old.length - tail), now.slice(head, now.length - tail)),
    ...as('same', old.slice(old.length - tail)),
  ];
}

function linesOf(text: string): string[] {
  return text ? text.split('\n') : [];
}

function as(type: LifecycleDiffLine['type'], lines: readonly string[]): LifecycleDiffLine[] {
  return lines.map((text) => ({ type, text }));
}

function diffMiddles(old: readonly string[], now: readonly string[]): LifecycleDiffLine[] {
  if (old.length * now.length > MAX_PAIRS) return [...as('remove', old), ...as('add', now)];
  const common = countCommon(old, now);
  const width = now.length + 1;
  const lines: LifecycleDiffLine[] = [];
  let i = 0;
  let j = 0;
  while (i < old.length && j < now.length) {
    if (old[i] === now[j]) {
      lines.push({ type: 'same', text: old[i]! });
      i++;
      j++;
    } else if (common[(i + 1) * width + j]! >= common[i * width + j + 1]!) {
      lines.push({ type: 'remove', text: old[i++]! });
    } else {
      lines.push({ type: 'add', text: now[j++]! });
    }
  }
  return [...lines, ...as('remove', old.slice(i)), ...as('add', now.slice(j))];
}

/** For each pair of places, row by row, how many lines the two texts have in common from there on. */
function countCommon(oldLines: readonly string[], newLines: readonly string[]): Uint16Array {
  // Numbers are compared ten times as quickly as lines.
  const numbers = new Map([...oldLines, ...newLines].map((line, number) => [line, number]));
  const old = Uint32Array.from(oldLines, (line) => numbers.get(line)!);
  const now = Uint32Array.from(newLines, (line) => numbers.get(line)!);
  const width = now.length + 1;
  // One of the texts has no more lines than the root of MAX_PAIRS, which 16 bits can count.
  const common = new Uint16Array((old.length + 1) * width);
  for (let i = old.length - 1; i >= 0; i--) {
    const line = old[i];
    let count = 0;
    for (let j = now.length - 1; j >= 0; j--) {
      const below = (i + 1) * width + j;
      count = line === now[j] ? common[below + 1]! + 1 : Math.max(common[below]!, count);
      common[below - width] = count;
    }
  }
  return common;
}
