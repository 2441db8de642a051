/**
 * Answers whether one more may pass at that time, in milliseconds: so many in each period. Periods do not overlap;
 * the first to come after one has run out begins the next.
 */
export function rateLimit(most: number, periodMs: number, start = 0): (now: number) => boolean {
  let begun = start;
  let passed = 0;
  return (now) => {
    if (now - begun >= periodMs) {
      begun = now;
      passed = 0;
    }
    if (passed >= most) return false;
    passed += 1;
    return true;
  };
}
