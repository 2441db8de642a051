/*
 * Tells the user which requests a comparison takes and at what prices, and leaves the start to a
 * button. With a priced region, the sentence joins the estimate's label with the region and its
 * rates; without one, it gives just the number of requests and refers to the provider's prices.
 */
import { VERSION_DIFF_MAX_BYTES } from '@corvane/bridge/history/pastVersions.ts';
import type { VersionRow } from '../../bucket-settings/index.ts';
import { usePricedRegion } from '../../connections/index.ts';
import { PRICES_CAPTURED_AT } from '../../cost/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Button } from '../../ui/index.ts';
import { formatCompareMegabytes } from './chooseVersionCompareMode.ts';
import { estimateVersionCompareRequests } from './estimateVersionCompareRequests.ts';

interface Props {
  versions: VersionRow[];
  isLoading: boolean;
  onCompare: () => void;
}

/** Says what it costs to compare two texts before they are read. */
export function RequestPreview({ versions, isLoading, onCompare }: Props) {
  const region = usePricedRegion();
  // Estimated even when there is no region, but then neither value reaches the page.
  const { label, retrievalFeeClasses } = estimateVersionCompareRequests(region, versions);
  const reads = `one GetObject per version (≤ ${formatCompareMegabytes(VERSION_DIFF_MAX_BYTES)} each)`;
  // Classes with a retrieval fee are named: `A` and `B` would give "A / B request prices plus the
  // per-GB retrieval fee". An empty list gives "GET rates".
  const rates = retrievalFeeClasses.length
    ? `${retrievalFeeClasses.join(' / ')} request prices plus the per-GB retrieval fee`
    : 'GET rates';
  return (
    <section
      aria-label="Compare request preview"
      className="flex items-center gap-4 rounded-lg border border-line p-3"
    >
      <p className="flex-1 text-pretty text-muted text-xs">
        {region ? (
          <>
            {label} — {reads} at {region} {rates}, plus data transfer out, prices reviewed{' '}
            <span className="whitespace-nowrap">{PRICES_CAPTURED_AT}</span>.
          </>
        ) : (
          `${pluralizeCount(versions.length, 'GET request')} — ${reads} at your provider’s prices.`
        )}
      </p>
      <Button loading={isLoading} loadingText="Comparing…" onClick={onCompare}>
        Fetch and compare
      </Button>
    </section>
  );
}
