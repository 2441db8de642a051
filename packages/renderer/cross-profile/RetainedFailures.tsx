/*
 * Shows a folded section with one list of failures for each transfer, so that several transfers
 * can stand behind one title. Each list is read on its own and has its own spinner, error and
 * retry, so one that cannot be read leaves the others as they are.
 */
import { MAX_FAILURES_RETAINED } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { keepPreviousData } from '@tanstack/react-query';
import { useState } from 'react';
import { useRead } from '../requests/index.ts';
import { pluralizeCount } from '../text/formatNumbers.ts';
import { CollapsibleSection, ExactName, InlineNotice, NoticeButton, Spinner } from '../ui/index.ts';

interface Props {
  /** The transfers that have failed in part. */
  jobIds: readonly string[];
  /** Whether more may come. */
  isActive: boolean;
  failedObjects: number;
}

/** What could not be transferred, and why. It is asked for once the user opens it. */
export function RetainedFailures({ jobIds, isActive, failedObjects }: Props) {
  const [isOpen, setOpen] = useState(false);
  // The title promises no more than the limit, however many objects have failed.
  const count = Math.min(failedObjects, MAX_FAILURES_RETAINED);
  return (
    <CollapsibleSection
      title={`Show ${pluralizeCount(count, 'retained failure')}`}
      open={isOpen}
      onOpenChange={setOpen}
    >
      {jobIds.map((id) => (
        <Failures key={id} id={id} isActive={isActive} />
      ))}
    </CollapsibleSection>
  );
}

function Failures({ id, isActive }: { id: string; isActive: boolean }) {
  // `isActive` is part of the key, so the end of the job starts a read of its own instead of
  // leaving the last polled answer. The previous list stays in place meanwhile; it belongs to the
  // same transfer, because each `Failures` is keyed by its id.
  const reading = useRead({
    key: ['crossProfileFailures', id, isActive],
    request: () => api.crossProfileTransferGet(id),
    reason: 'The failures could not be read.',
    isGlobal: true,
    staleTime: 0,
    refetchInterval: isActive && 2000,
    placeholderData: keepPreviousData,
  });
  if (reading.isSuccess)
    return (
      <ul
        aria-label="Retained failures"
        className="max-h-56 overflow-y-auto rounded-md border border-line bg-canvas"
      >
        {reading.data.failures.map(({ key, versionId, error }) => (
          <li
            key={`${versionId} ${key}`}
            className="wrap-anywhere select-text border-line px-3 py-1.5 text-xs not-last:border-b"
          >
            <ExactName name={key} />: {visibleText(error)}
          </li>
        ))}
      </ul>
    );
  // Neither a list nor an error means that the first answer is still awaited.
  if (!reading.error) return <Spinner />;
  return (
    <InlineNotice variant="danger">
      {reading.error.message}
      <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
        Try again
      </NoticeButton>
    </InlineNotice>
  );
}
