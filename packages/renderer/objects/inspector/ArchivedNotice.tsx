import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { RestoreStatusBanner, useGlacierRestoreStatus } from '../../bucket-settings/index.ts';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';

interface Props {
  object: ObjectAddress;
  /** Of an object that the user only passes, nothing is asked. */
  isPassing: boolean;
  onRestore: () => void;
}

/** Says that an object is archived, or how far its restore is. */
export function ArchivedNotice({ object, isPassing, onRestore }: Props) {
  const status = useGlacierRestoreStatus(object, { enabled: !isPassing });
  if (status.isSuccess && status.data.restore.state !== 'not-restored')
    return <RestoreStatusBanner status={status} />;
  return (
    <InlineNotice title="This object is archived">
      Its content can be read once it is restored.
      <NoticeButton onClick={onRestore}>Restore…</NoticeButton>
    </InlineNotice>
  );
}
