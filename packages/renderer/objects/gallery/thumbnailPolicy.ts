import { storageClassCostKind, storageClassGetPricing } from '../../cost/index.ts';
import { fileKindForKey } from '../../text/fileKind.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { formatMegabytes } from './formatMegabytes.ts';

/** Larger pictures wait for a click. */
const THUMBNAIL_AUTO_MAX_BYTES = 5 * 1024 ** 2;
/** Larger objects have no preview, and so no thumbnail. */
export const THUMBNAIL_MAX_BYTES = 10 * 1024 ** 2;

/** A thumbnail comes by itself, after a click because it costs more than most, or not at all. */
type ThumbnailLoadPolicy = 'auto' | 'click' | 'none';

type Listed = Pick<ObjectListItem, 'key' | 'isFolder' | 'size' | 'storageClass'>;

export function thumbnailLoadPolicy({ key, isFolder, size = 0, storageClass }: Listed): ThumbnailLoadPolicy {
  const cost = storageClassCostKind(storageClass);
  if (fileKindForKey(key, isFolder) !== 'image' || size > THUMBNAIL_MAX_BYTES || cost === 'archived')
    return 'none';
  return cost !== 'standard' || size > THUMBNAIL_AUTO_MAX_BYTES ? 'click' : 'auto';
}

/** What the button says that loads a thumbnail, and what that costs. */
export function describeThumbnailFetchCost({
  size,
  storageClass = '',
}: Pick<ObjectListItem, 'size' | 'storageClass'>): { label: string; title: string } {
  const name = storageClass.toUpperCase();
  const amount = size === undefined ? '' : `${formatMegabytes(size)} `;
  const fetching = `fetching this thumbnail is a GET of the whole ${amount}object plus its data transfer`;
  const label = 'Click to load';
  switch (storageClassCostKind(name)) {
    case 'retrieval-fee': {
      const fee = storageClassGetPricing(name).retrievalUsdPerGb;
      return {
        label: `${label} (retrieval fee)`,
        title: `${name}: ${fetching}, at the ${name} request price and a $${fee}/GB retrieval fee`,
      };
    }
    case 'intelligent-tiering':
      return {
        label,
        title: `${name}: ${fetching}. Objects in an archive access tier must be restored first`,
      };
    case 'unknown':
      return { label, title: `Storage class ${name}: ${fetching}` };
    default:
      return { label, title: `Over ${formatMegabytes(THUMBNAIL_AUTO_MAX_BYTES)}: ${fetching}` };
  }
}
