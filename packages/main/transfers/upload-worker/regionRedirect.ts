import { getBucketRegionFromError } from '../../connections/index.ts';

interface RedirectQuestion {
  error: unknown;
  currentRegion: string;
  hasRedirected: boolean;
}

type RedirectDecision = { kind: 'redirect'; newRegion: string } | { kind: 'no-redirect' };

/** Whether a failed upload is to be tried in the Region that the error names. An upload moves only once. */
export function decideRedirect({ error, currentRegion, hasRedirected }: RedirectQuestion): RedirectDecision {
  const newRegion = hasRedirected ? undefined : getBucketRegionFromError(error);
  if (!newRegion || newRegion.toLowerCase() === currentRegion.toLowerCase()) return { kind: 'no-redirect' };
  return { kind: 'redirect', newRegion };
}
