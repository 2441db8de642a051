import { type CapabilityName, useProviderCapabilities } from '../connections/index.ts';
import { obstacleOf } from '../requests/index.ts';

/**
 * Whether a server of one's own does not have what it was asked for: it says so, or fails oddly where its provider is known
 * to lack that. AWS means something else by the same codes, such as that another account owns the bucket.
 */
export function useIsUnsupported(
  error: Error & { code?: string | undefined },
  capability?: CapabilityName,
): boolean {
  const { isCompatible, gate } = useProviderCapabilities();
  if (!isCompatible) return false;
  if (/^(NotImplemented|MethodNotAllowed|UNSUPPORTED_ENDPOINT|HTTP_(405|501))$/.test(error.code ?? ''))
    return true;
  return capability !== undefined && gate(capability).state === 'blocked' && obstacleOf(error) === 'unknown';
}
