/*
 * Holds what the list and the form for a new job share: the Region, the jobs read from it, and the
 * draft. The Region starts as that of the bucket and decides which jobs are read. A created job
 * closes the form and moves the Region to where the job runs, so that the list shown next is the
 * one it belongs to. A read-only profile disables the button for a new job and is passed on to the
 * list.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { RegionSelect, useEffectiveRegion, useProviderCapabilities } from '../../connections/index.ts';
import { useBucketRegion } from '../../hooks/useBucketRegion.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { Button, Section } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { AddButton } from '../setting/AddButton.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useDraft } from '../setting/useDraft.ts';
import { newBatchJobDraft } from './create/batchJobDraft.ts';
import { NewBatchJob } from './create/NewBatchJob.tsx';
import { BatchJobList } from './list/BatchJobList.tsx';
import { NoBatchJobs } from './list/NoBatchJobs.tsx';
import { useBatchJobs } from './useBatchJobs.ts';

/** The account's jobs of S3 Batch Operations in one Region, at first in that of the bucket, and the way to a new one. */
export function BatchOperationsSection({ bucketName }: { bucketName: string }) {
  const { isCompatible } = useProviderCapabilities();
  const isReadOnly = useReadOnlyProfileGuard();
  const [region, setRegion] = useShownRegion(bucketName);
  // The Region is undefined while that of the bucket is still being looked up, and the hook is
  // called all the same, as hooks must be on each render.
  const reading = useBatchJobs(region);
  // It is also read again by itself.
  const refreshing = useSingleFlight(async () => void (await reading.refetch()));
  // A failed refresh is not a loading error, so jobs that were read before stay on the page with
  // their count and buttons.
  const isRead = !reading.isPending && !reading.isLoadingError;
  const [isFormOpen, setIsFormOpen] = useState(false);
  // Kept here and not in the form, which is unmounted when it closes, so what was typed is still
  // there when it opens again.
  const [draft, changeDraft] = useDraft(newBatchJobDraft(bucketName));
  return (
    <Section
      title="S3 Batch Operations"
      count={isRead ? reading.data.length : undefined}
      actions={
        region &&
        !isCompatible && (
          <>
            <RegionSelect
              label="Region of the batch jobs"
              title="A job is in the Region of its objects, a copy in that of its target"
              region={region}
              onChange={setRegion}
            />
            {isRead && (
              <>
                <Button variant="outline" size="sm" loading={refreshing.isPending} onClick={refreshing.run}>
                  <RefreshCw aria-hidden />
                  Refresh
                </Button>
                <AddButton
                  isOpen={isFormOpen}
                  disabled={isReadOnly}
                  onClick={() => setIsFormOpen(!isFormOpen)}
                >
                  New job
                </AddButton>
              </>
            )}
          </>
        )
      }
    >
      <div className="grid grid-cols-1 gap-3 pt-1">
        {isReadOnly && <ReadOnlyReason what="changing batch jobs" />}
        {isFormOpen && (
          <NewBatchJob
            draft={draft}
            onDraft={changeDraft}
            onCreated={(job) => {
              // The Region comes from the preview and may differ from the one shown: with the list
              // at eu-west-1, a job in us-west-2 would otherwise be missing from it.
              setIsFormOpen(false);
              setRegion(job.region);
            }}
            onCancel={() => setIsFormOpen(false)}
          />
        )}
        <SettingReading
          reading={reading}
          what="batch jobs"
          permission="s3:ListJobs"
          loadingText="Loading batch jobs..."
        >
          {(jobs) =>
            jobs.length ? (
              <BatchJobList region={region!} jobs={jobs} isReadOnly={isReadOnly} />
            ) : (
              !isFormOpen && <NoBatchJobs bucketName={bucketName} region={region!} />
            )
          }
        </SettingReading>
      </div>
    </Section>
  );
}

/** Nothing until it is known where the bucket is, unless the user has chosen another Region. */
function useShownRegion(bucketName: string) {
  // For a bucket in eu-west-1 and a session in us-east-1, this gives undefined during the lookup,
  // then eu-west-1, or us-east-1 if the lookup fails. A Region that the user has chosen comes
  // before all of these, even during the lookup.
  const ofSession = useEffectiveRegion();
  const home = useBucketRegion(bucketName);
  const [chosen, setChosen] = useState<string>();
  const ofBucket = home.isPending || home.isLoadingError ? undefined : home.data.region;
  const first = home.isPending ? undefined : (ofBucket ?? ofSession);
  return [chosen ?? first, setChosen] as const;
}
