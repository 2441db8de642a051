/*
 * Shows the requests, size and price of a folder's thumbnails in a badge, and the parts of the
 * price in its tooltip. The loader's usage is turned into the label and the costs by
 * describeThumbnailUsage. While the loader is paused, a button beside the badge lets it go on for
 * another budget.
 */
import { LayoutGrid } from 'lucide-react';
import { useRef } from 'react';
import { formatUsdEstimate, TRANSFER_OUT_USD_PER_GB } from '../../cost/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Badge, Button, Tooltip, TooltipContent, TooltipTrigger } from '../../ui/index.ts';
import { describeThumbnailUsage } from './describeThumbnailUsage.ts';
import { formatMegabytes } from './formatMegabytes.ts';
import { THUMBNAIL_AUTO_BUDGET_BYTES, type ThumbnailLoader } from './thumbnailLoader.ts';
import { useThumbnailUsage } from './useThumbnails.ts';

interface Props {
  loader: ThumbnailLoader;
  /** The Region whose prices hold; empty on a compatible server. */
  region: string;
  /** The date of the built-in prices. */
  priceCapturedAt: string;
}

/**
 * Formatted once, as the budget is a constant; both tooltips use it.
 */
const budget = formatMegabytes(THUMBNAIL_AUTO_BUDGET_BYTES);

/** Says what the folder's thumbnails have cost so far, and loads more of them when the budget is used up. */
export function ThumbnailRequestBadge({ loader, region, priceCapturedAt }: Props) {
  // Takes the focus when the button beside it goes. A span can do so only because of its tabIndex.
  const badge = useRef<HTMLSpanElement>(null);
  const { usage, isPaused } = useThumbnailUsage(loader);
  // With an empty region the label has no price, and the tooltip speaks of the provider's prices
  // instead of the breakdown.
  const { label, requestsUsd, retrievalUsd, transferUsd } = describeThumbnailUsage({ usage, region });
  // Parts that don't apply are false and are filtered out when the text is joined. An unknown
  // request price is left out and not told as zero, and so is a retrieval that costs nothing; the
  // transfer is always told.
  const breakdown = [
    requestsUsd !== undefined && `requests ${formatUsdEstimate(requestsUsd)}`,
    retrievalUsd > 0 && `retrieval ${formatUsdEstimate(retrievalUsd)}`,
    `transfer out ${formatUsdEstimate(transferUsd)}`,
  ];
  return (
    <div className="flex items-center gap-1.5">
      <Tooltip>
        <TooltipTrigger asChild>
          <Badge
            ref={badge}
            role="status"
            variant="outline"
            tabIndex={0}
            className="h-6 gap-1.5 tabular-nums"
          >
            <LayoutGrid aria-hidden />
            {label}
          </Badge>
        </TooltipTrigger>
        <TooltipContent>
          {pluralizeCount(usage.thumbnails, 'thumbnail')} fetched in this folder. Each is 2 GET-class requests
          (HeadObject + GetObject of the whole object)
          {region
            ? ` at the object's storage-class price in ${region}, plus retrieval fees for Standard-IA, One Zone-IA and Glacier Instant Retrieval and $${TRANSFER_OUT_USD_PER_GB}/GB internet transfer out (${breakdown.filter(Boolean).join(', ')}). In-Region transfer and the monthly free allowance can lower the bill. Prices reviewed ${priceCapturedAt}.`
            : ', at your provider’s prices.'}{' '}
          Automatic loads stop after {budget} per folder view.
        </TooltipContent>
      </Tooltip>
      {isPaused && (
        <Tooltip>
          <TooltipTrigger asChild>
            <Button
              variant="outline"
              size="sm"
              onClick={() => {
                // The button goes.
                badge.current?.focus();
                // Comes after the focus has moved, since ending the pause removes this button.
                loader.loadMore();
              }}
            >
              Load more thumbnails
            </Button>
          </TooltipTrigger>
          <TooltipContent>
            Automatic thumbnails paused after {budget} in this folder view. Loads up to another {budget}.
          </TooltipContent>
        </Tooltip>
      )}
    </div>
  );
}
