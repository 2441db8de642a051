import { useEffectiveRegion } from './useEffectiveRegion.ts';
import { useIsAws } from './useIsAws.ts';

/** The Region whose AWS prices hold here; empty on a compatible server, which may be named after one as well. */
export function usePricedRegion(): string {
  const region = useEffectiveRegion();
  const isAws = useIsAws();
  return isAws ? region : '';
}
