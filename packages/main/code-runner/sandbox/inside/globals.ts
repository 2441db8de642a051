import { join } from 'node:path';
import { isPromise } from 'node:util/types';
import { runInNewContext } from 'node:vm';
import { bare } from './bare.ts';
import type { SandboxJob } from './job.ts';

/** Leaves in the global object the language's own things and what a script gets, and nothing to add to it. */
export function setGlobals(scriptGlobals: Readonly<Record<string, unknown>>): void {
  const ofLanguage = new Set<PropertyKey>(runInNewContext('Object.getOwnPropertyNames(globalThis)'));
  ofLanguage.delete('WebAssembly');
  for (const name of Reflect.ownKeys(globalThis))
    if (!ofLanguage.has(name) || name in scriptGlobals) Reflect.deleteProperty(globalThis, name);
  Object.assign(globalThis, scriptGlobals);
  bare(globalThis);
}

/** What a script finds in its global object beside the language's own things. */
export function scriptGlobals(
  { credentials: { region }, scratchDir, hasExports }: SandboxJob,
  given: Readonly<Record<string, unknown>>,
): Record<string, unknown> {
  const { alloc, from, concat, isBuffer, byteLength } = Buffer;
  return {
    ...given,
    process: bare({ env: bare({ AWS_REGION: region, AWS_DEFAULT_REGION: region }) }),
    Buffer: bare({ alloc, from, concat, isBuffer, byteLength }),
    Promise: plainPromise(),
    __dirname: scratchDir,
    __filename: join(scratchDir, 'sandbox.js'),
    ...(hasExports && { exports: {} }),
  };
}

/** The standard promise without a way to what it is made of. */
function plainPromise() {
  const Original = Promise;
  function SandboxPromise(executor: ConstructorParameters<typeof Promise>[0]) {
    return new Original(executor);
  }
  for (const name of Reflect.ownKeys(Original)) {
    const value = Reflect.get(Original, name);
    if (typeof value === 'function')
      Reflect.defineProperty(SandboxPromise, name, { value: value.bind(Original) });
  }
  SandboxPromise.prototype = undefined;
  Reflect.defineProperty(SandboxPromise, Symbol.hasInstance, { value: isPromise });
  return bare(SandboxPromise);
}
