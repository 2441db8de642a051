/** For how many milliseconds a toast with this text must stay to be read, by somebody who first has to notice it. */
export function readingTime(text: string): number {
  return 4_000 + 60 * text.length;
}
