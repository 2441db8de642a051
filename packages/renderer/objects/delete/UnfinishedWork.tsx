import { useRead } from '../../requests/index.ts';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';
import { openTransfersPanel } from '../../window/index.ts';

interface Deletion {
  keys?: readonly string[];
  prefixes: readonly string[];
}

const none: readonly string[] = [];

/** Why files and folders cannot be deleted now, as some of their objects are still on their way; nothing when they can. */
export function useUnfinishedWork(
  bucketName: string,
  { keys = none, prefixes }: Deletion,
  enabled: boolean,
): string | undefined {
  const reading = useRead({
    key: ['unfinishedWork', bucketName, keys, prefixes],
    request: () => api.findUnfinishedWork({ bucketName, keys, prefixes }),
    select: ({ reason }) => reason ?? null,
    staleTime: 0,
    gcTime: 0,
    retries: 0,
    enabled,
  });
  return (reading.isSuccess && reading.data) || undefined;
}

/** Tells so, and leads to where the move can be finished. */
export function UnfinishedWork({ reason, onLeave }: { reason: string; onLeave: () => void }) {
  return (
    <InlineNotice variant="warning" title="Objects are still on their way">
      {reason}
      <NoticeButton
        onClick={() => {
          onLeave();
          openTransfersPanel();
        }}
      >
        Open Transfers
      </NoticeButton>
    </InlineNotice>
  );
}
