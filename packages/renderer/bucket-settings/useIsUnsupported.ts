import { type CapabilityName, useProviderCapabilities } from '../connections/index.ts';
import { problemOf } from '../failures/index.ts';

type ReadError = Error & { code?: string | undefined };

/**
 * Tells whether a compatible server does not have what it was asked for: it says so, or fails oddly where its provider is
 * known to lack that.
 */
export function useUnsupportedTest(): (error: ReadError, capability?: CapabilityName) => boolean {
  const { gate } = useProviderCapabilities();
  return (error, capability) => {
    const problem = problemOf(error);
    if (problem === 'unsupported') return true;
    return capability !== undefined && gate(capability).state === 'blocked' && problem === 'unknown';
  };
}

/** The answer of `useUnsupportedTest` for one error. */
export function useIsUnsupported(error: ReadError, capability?: CapabilityName): boolean {
  return useUnsupportedTest()(error, capability);
}
