import type { ReactNode } from 'react';
import { DialogBody, InlineNotice, NoticeButton, PageState, Section } from '../ui/index.ts';

/** All jobs of a kind, as they were read. */
export interface JobsReading<Job> {
  data?: readonly Job[];
  error: Error | null;
  isFetching: boolean;
  refetch: () => void;
}

interface Props<Job> {
  title: string;
  description: string;
  /** Small buttons at the heading's end. */
  actions: ReactNode;
  /** What they are, as in "Transfers". */
  label: string;
  reading: JobsReading<Job>;
  /** Stand there while there are none. */
  emptyTitle: string;
  emptyIcon: ReactNode;
  /** Draws one of them as a list item. */
  children: (job: Job) => ReactNode;
}

/** A dialog's tab with a card for each job. What was read before stays when it cannot be read again. */
export function JobList<Job>({
  title,
  description,
  actions,
  label,
  reading: { data: jobs, error, isFetching, refetch },
  emptyTitle,
  emptyIcon,
  children,
}: Props<Job>) {
  const noun = label.toLowerCase();
  return (
    <DialogBody className="pt-2">
      <Section title={title} actions={actions}>
        <p className="mb-3 text-muted text-xs">{description}</p>
        {error && (
          <InlineNotice variant="danger" title={`The ${noun} could not be read`} className="mb-3">
            {error.message}
            <NoticeButton loading={isFetching} onClick={() => refetch()}>
              Try again
            </NoticeButton>
          </InlineNotice>
        )}
        {!jobs && !error && <PageState variant="loading" title={`Reading the ${noun}`} />}
        {jobs?.length === 0 && <PageState variant="empty" icon={emptyIcon} title={emptyTitle} />}
        {jobs && jobs.length > 0 && (
          <ul aria-label={label} className="grid grid-cols-1 gap-3">
            {jobs.map(children)}
          </ul>
        )}
      </Section>
    </DialogBody>
  );
}
