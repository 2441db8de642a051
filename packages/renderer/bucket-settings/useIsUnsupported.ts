import { type CapabilityName, useProviderCapabilities } from '../connections/index.ts';
import { problemOf } from '../failures/index.ts';

/**
 * Whether a compatible server does not have what it was asked for: it says so, or fails oddly where its provider is known
 * to lack that.
 */
export function useIsUnsupported(
  error: Error & { code?: string | undefined },
  capability?: CapabilityName,
): boolean {
  const { gate } = useProviderCapabilities();
  const problem = problemOf(error);
  if (problem === 'unsupported') return true;
  return capability !== undefined && gate(capability).state === 'blocked' && problem === 'unknown';
}
