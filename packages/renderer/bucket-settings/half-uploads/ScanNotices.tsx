/*
 * Turns the side results of a scan into notices above the list: a cut-off list, unknown ownership,
 * unknown sizes and uploads in progress. Each depends on its own field, so several can show at
 * once, or none.
 */
import type { ParkedUploads } from '@corvane/bridge/cost/multipartWaste.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { InlineNotice } from '../../ui/index.ts';

/** What the list of unfinished uploads does not say by itself. */
export function ScanNotices({ found }: { found: ParkedUploads }) {
  // `ownedUnknown` is both the sign and the reason: the dialog holds its abort buttons on the same
  // text, so the notice and the hold come and go together. `unsizedCount` alone decides on the
  // size notice; without a reason, only its title has something to say.
  const { truncated, totalUploads, ownedCount, ownedUnknown, unsizedCount, unsizedReason } = found;
  return (
    <>
      {truncated && (
        <InlineNotice variant="warning" title="Results truncated">
          Showing the first {formatCount(totalUploads)} uploads. This bucket has more — run the scan again
          after aborting some.
        </InlineNotice>
      )}
      {ownedUnknown && (
        <InlineNotice variant="warning" title="Nothing can be aborted now">
          Corvane cannot tell which of these uploads are its own: {ownedUnknown}
        </InlineNotice>
      )}
      {unsizedCount > 0 && (
        <InlineNotice
          variant="warning"
          title={`The size of ${pluralizeCount(unsizedCount, 'upload')} is unknown`}
        >
          {unsizedReason}
        </InlineNotice>
      )}
      {ownedCount > 0 && (
        <InlineNotice title="Active uploads protected">
          {pluralizeCount(ownedCount, 'upload')} {ownedCount === 1 ? 'is' : 'are'} currently in progress in
          Corvane. They are protected from bulk abort — cancel them in Transfers or Folder Sync instead.
        </InlineNotice>
      )}
    </>
  );
}
