import type { GovernancePreview } from '@corvane/bridge/bucket-settings/governance.ts';
import { LARGEST_SINGLE_COPY } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { memo } from 'react';
import { formatObjectSize } from '../../text/formatObjectSize.ts';

interface Props {
  inspected: GovernancePreview;
  /** Their metadata are to be changed, which not every object allows. */
  isRewrite: boolean;
}

/** Names the objects that could not be inspected, and those that are in the way, each with the reason. */
export const UnfitObjects = memo(function UnfitObjects({ inspected, isRewrite }: Props) {
  const tooLarge = inspected.objects.filter((object) => isRewrite && !object.eligibleForMetadataRewrite);
  const unfit = [
    ...tooLarge.map(({ key }) => ({ key, error: `Larger than ${formatObjectSize(LARGEST_SINGLE_COPY)}` })),
    ...inspected.failed,
  ];
  if (!unfit.length) return null;
  return (
    <ul
      aria-label="Objects that cannot be changed"
      className="wrap-anywhere max-h-28 shrink-0 select-text space-y-1 overflow-y-auto rounded-md border border-line bg-canvas px-3 py-2 text-xs"
    >
      {unfit.map(({ key, error }) => (
        <li key={key}>
          <span className="whitespace-pre-wrap font-mono">{visibleName(key)}</span>: {visibleText(error)}
        </li>
      ))}
    </ul>
  );
});
