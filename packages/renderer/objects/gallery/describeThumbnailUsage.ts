import { estimateGetCostByStorageClass, formatUsdEstimate, type GetCost } from '../../cost/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { formatMegabytes } from './formatMegabytes.ts';
import type { ThumbnailUsage } from './thumbnailUsage.ts';

/** What the thumbnails cost, in parts and as a short text. */
export function describeThumbnailUsage({
  usage,
  region,
}: {
  usage: ThumbnailUsage;
  /** The Region whose prices hold; empty on a compatible server. */
  region: string;
}): GetCost & { label: string } {
  const cost = estimateGetCostByStorageClass(usage.byStorageClass, region);
  const requests = pluralizeCount(usage.requests, 'GET');
  const price = region && `est ${formatUsdEstimate(cost.usd)}`;
  return { ...cost, label: [requests, formatMegabytes(usage.bytes), price].filter(Boolean).join(' · ') };
}
