/** Milliseconds between two looks at the clock. */
const interval = 2000;
/** So late can a look be on a busy computer. */
const longestDelay = 8000;

/**
 * Calls back when the computer, or this program, goes on after it has slept. Nothing else tells that connections of before
 * are dead by now. The returned function ends that.
 */
export function onWakeUp(listener: () => void): () => void {
  let last = Date.now();
  const look = () => {
    const now = Date.now();
    const hasSlept = now - last > interval + longestDelay;
    last = now;
    if (hasSlept) listener();
  };
  const timer = setInterval(look, interval).unref();
  return () => clearInterval(timer);
}
