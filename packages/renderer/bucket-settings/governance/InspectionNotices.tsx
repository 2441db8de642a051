/*
 * Turns the state of an inspection into at most one notice. A failed read gives a red one with the
 * reason and a button that reads again, a finished read with warnings gives one paragraph for
 * each, and a finished read without warnings shows nothing.
 */
import { messageOf } from '../../answers/messageOf.ts';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';
import type { useInspection } from './useInspection.ts';

interface Props {
  inspection: ReturnType<typeof useInspection>;
}

/** What the inspection has to say about a change, or why there was none. */
export function InspectionNotices({ inspection }: Props) {
  // A repeated read counts as fetching too, so the old error goes away as soon as the user tries
  // again.
  if (inspection.isPending || inspection.isFetching) return null;
  if (!inspection.isSuccess) {
    return (
      <InlineNotice variant="danger" title="The selected objects could not be inspected">
        {messageOf(inspection.error, '')}
        <NoticeButton onClick={() => inspection.refetch()}>Try again</NoticeButton>
      </InlineNotice>
    );
  }
  const { warnings } = inspection.data;
  if (!warnings.length) return null;
  return (
    <InlineNotice variant="warning">
      {warnings.map((text) => (
        <p key={text}>{text}</p>
      ))}
    </InlineNotice>
  );
}
