/** Whether a text is as a policy's pattern says, in which "*" stands for any text and "?" for one character. */
export function fitsPattern(text: string, pattern: string): boolean {
  let [at, next] = [0, 0];
  /** Behind the last "*", and where the text that it stands for ends. Only there a retry can help. */
  let star: { next: number; end: number } | undefined;
  while (at < text.length) {
    if (pattern[next] === '*') {
      next++;
      star = { next, end: at };
    } else if (pattern[next] === '?' || pattern[next] === text[at]) {
      next++;
      at++;
    } else if (star) {
      star.end++;
      next = star.next;
      at = star.end;
    } else return false;
  }
  return /^\**$/.test(pattern.slice(next));
}

/** Whether a pattern fits some text that begins so. */
export function fitsSomeBeginningWith(start: string, pattern: string): boolean {
  for (let end = 0; end <= pattern.length; end++) if (fitsPattern(start, pattern.slice(0, end))) return true;
  return false;
}
