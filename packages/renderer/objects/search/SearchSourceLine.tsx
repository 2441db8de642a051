/*
 * Turns the chosen route into one line of text with up to two links that change the choice. The
 * choices themselves live in `source`, so this component keeps no state and draws whatever route
 * comes back. While the route is still being resolved, the line shows neither a reason nor a link,
 * as both could change with the answer.
 */
import { Database, Radio } from 'lucide-react';
import { usePricedRegion } from '../../connections/index.ts';
import { Button } from '../../ui/index.ts';
import { indexAge, searchSourceLabel } from './searchSourceLabel.ts';
import type { useKeySearchSource } from './useKeySearchSource.ts';

interface Props {
  source: ReturnType<typeof useKeySearchSource>;
  /** What the last search of the bucket itself took. */
  requests: number | undefined;
  /** Gives the keyboard back to the field. */
  focusField: () => void;
}

/** Says where the search looks and what that costs, and lets the user choose otherwise. */
export function SearchSourceLine({ source, requests, focusField }: Props) {
  const region = usePricedRegion();
  const { route, localIndex, isResolving } = source;
  const Icon = route.source === 'live' ? Radio : Database;
  // Builds either link, so that both hand the focus back in the same way.
  const choice = (label: string, choose: () => void) => (
    <Button
      variant="link"
      className="ml-auto text-2xs"
      onClick={() => {
        choose();
        // The link may disappear once its choice takes effect, and the focus would be lost with
        // it.
        focusField();
      }}
    >
      {label}
    </Button>
  );
  return (
    <div className="flex flex-wrap items-center gap-x-1.5 px-1 text-2xs text-muted">
      <Icon aria-hidden className="size-3.5 shrink-0" />
      <p aria-live="polite" title={isResolving ? undefined : route.reason} className="grow">
        {isResolving
          ? 'Checking for a Local Index or S3 Metadata table…'
          : searchSourceLabel({ source: route.source, localIndex, region, requests })}
      </p>
      {!isResolving && route.canSearchLive && choice('Search live instead', source.searchLiveInstead)}
      {!isResolving &&
        source.canUseIndex &&
        choice(
          route.staleIndexAvailable ? `Use stale index (${indexAge(localIndex)})` : 'Use index',
          source.useIndex,
        )}
    </div>
  );
}
