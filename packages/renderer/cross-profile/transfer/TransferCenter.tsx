import { isDoneJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import { ArrowRightLeft } from 'lucide-react';
import { Button, DialogBody, InlineNotice, NoticeButton, PageState, Section } from '../../ui/index.ts';
import { TransferJobCard } from './TransferJobCard.tsx';
import { useJobChange } from './useJobChange.ts';
import { useTransferJobs } from './useTransferJobs.ts';

/** All transfers between saved profiles, with what can be done about them. */
export function TransferCenter() {
  const { data: jobs, error, isFetching, refetch } = useTransferJobs();
  const { run, isPending } = useJobChange();
  return (
    <DialogBody className="pt-2">
      <Section
        title="Transfer Center"
        actions={
          <>
            <Button variant="outline" size="sm" onClick={() => refetch()}>
              Refresh
            </Button>
            <Button
              variant="outline"
              size="sm"
              disabled={isPending || !jobs?.some(({ status }) => isDoneJobState(status))}
              onClick={() => run(api.crossProfileTransferClearFinished)}
            >
              Clear finished
            </Button>
          </>
        }
      >
        <p className="mb-3 text-muted text-xs">
          Jobs persist across restarts. Interrupted jobs wait for review before resuming.
        </p>
        {error && (
          <InlineNotice variant="danger" title="The transfers could not be read" className="mb-3">
            {error.message}
            <NoticeButton loading={isFetching} onClick={() => refetch()}>
              Try again
            </NoticeButton>
          </InlineNotice>
        )}
        {!jobs && !error && <PageState variant="loading" title="Reading the transfers" />}
        {jobs?.length === 0 && (
          <PageState variant="empty" icon={<ArrowRightLeft />} title="No cross-profile transfers yet." />
        )}
        {jobs && jobs.length > 0 && (
          <ul aria-label="Transfers" className="grid grid-cols-1 gap-3">
            {jobs.map((job) => (
              <TransferJobCard key={job.id} job={job} />
            ))}
          </ul>
        )}
      </Section>
    </DialogBody>
  );
}
