import type { Api } from '@corvane/bridge/api.ts';
// Declares the page's global `api`.
import type {} from '@corvane/bridge/page/bridge.ts';
import { onTestFinished } from 'vitest';

let given: Partial<Api> = {};

/** Answers the window's requests in the running test as these members do; all others fail. */
export function answerApi(members: Partial<Api>): void {
  given = { ...given, ...members };
  onTestFinished(() => {
    given = {};
  });
}

/** Puts an `api` into the page that asks `answerApi`'s members, before any module of the window is loaded. */
export function installApi(): void {
  const subscribe = () => () => {};
  const api = new Proxy({} as Api, {
    get: (_, name: keyof Api) => {
      // A group of requests, such as `api.glacier`.
      if (typeof given[name] === 'object') return given[name];
      const refuse = () => Promise.reject(new Error(`Nothing answers "${name}".`));
      const ask = (...args: never[]) => {
        const member = (given[name] ?? (/^(on|off)[A-Z]/.test(name) ? subscribe : refuse)) as (
          ...args: never[]
        ) => unknown;
        return member(...args);
      };
      return ask;
    },
  });
  Object.defineProperty(globalThis, 'api', { value: api });
}
