import { promisify } from 'node:util';

/** The standard timer functions, of which `cancelAll` ends what is still to come. */
export function createTimers() {
  const pending = new Set<NodeJS.Timeout>();
  const { apply } = Reflect;

  const setTimeoutOnce = (callback: (...args: unknown[]) => void, delay?: number, ...args: unknown[]) => {
    if (typeof callback !== 'function') return setTimeout(callback, delay);
    const timer: NodeJS.Timeout = setTimeout(() => {
      pending.delete(timer);
      apply(callback, timer, args);
    }, delay);
    pending.add(timer);
    return timer;
  };
  const sleep = (delay?: number, value?: unknown) =>
    new Promise((resolve) => setTimeoutOnce(resolve, delay, value));
  const clear = (timer?: NodeJS.Timeout) => {
    if (timer) pending.delete(timer);
    clearTimeout(timer);
  };
  const functions = {
    setTimeout: Object.assign(setTimeoutOnce, { [promisify.custom]: sleep }),
    setInterval(callback: (...args: unknown[]) => void, delay?: number, ...args: unknown[]) {
      const timer = setInterval(callback, delay, ...args);
      pending.add(timer);
      return timer;
    },
    clearTimeout: clear,
    clearInterval: clear,
  };
  return {
    functions,
    cancelAll() {
      for (const timer of pending) clearTimeout(timer);
      pending.clear();
    },
  };
}
