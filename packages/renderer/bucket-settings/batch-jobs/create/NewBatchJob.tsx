/*
 * Turns the draft into a job configuration, sends it for a preview, and shows either the review or
 * the reasons for a refusal. The configuration that was sent is kept with its preview, so later
 * edits can be noticed without changing the reviewed job. Creating the job is left to the review.
 */
import type {
  BatchJobConfig,
  BatchJobPreview,
  BatchPreviewRefusal,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { useState } from 'react';
import { RequestFailure } from '../../../answers/answerOf.ts';
import { messageOf } from '../../../answers/messageOf.ts';
import { useSingleFlight } from '../../../requests/index.ts';
import { InlineNotice, NoticeButton } from '../../../ui/index.ts';
import { SettingForm } from '../../setting/SettingForm.tsx';
import { usePreviewBatchJob } from '../useBatchJobs.ts';
import { BatchJobFields } from './BatchJobFields.tsx';
import { BatchJobReview } from './BatchJobReview.tsx';
import { type BatchJobDraft, toBatchJobConfig } from './batchJobDraft.ts';

interface Props {
  draft: BatchJobDraft;
  onDraft: (changed: Partial<BatchJobDraft>) => void;
  onCreated: (preview: BatchJobPreview) => void;
  onCancel: () => void;
}

/**
 * The two belong together and are set at once, so a preview is never compared with another
 * configuration.
 */
interface Review {
  /** What was looked over, as it was filled in. */
  of: BatchJobConfig;
  preview: BatchJobPreview;
}

interface Refusal {
  errors: string[];
  /** The manifest's own, when the one that was given is out of date. */
  currentETag?: string | undefined;
}

/** Makes a job in two steps: what was filled in is looked over first, and then made as it was shown. */
export function NewBatchJob({ draft, onDraft, onCreated, onCancel }: Props) {
  const previewJob = usePreviewBatchJob();
  const [review, setReview] = useState<Review>();
  const [refusal, setRefusal] = useState<Refusal>();
  // Made anew on each render and compared as JSON with the reviewed one. Changing the priority
  // from 0 to 5 marks the review as outdated, and changing it back to 0 lifts the mark.
  const config = toBatchJobConfig(draft);
  const { run, isPending } = useSingleFlight(async () => {
    setRefusal(undefined);
    try {
      // Both uses of config are from the render in which the form was sent. If the user types
      // during the request, the new review is outdated from the start.
      setReview({ of: config, preview: await previewJob(config) });
    } catch (error) {
      // An earlier review must go too, or a job could still be created below the notice that
      // refuses the latest one.
      setReview(undefined);
      setRefusal(refusalOf(error));
    }
  });
  const change = (changed: Partial<BatchJobDraft>) => {
    // Another operation makes it a different job, so the review is dropped; other changes only
    // mark it as outdated.
    if (changed.operation) setReview(undefined);
    onDraft(changed);
  };
  const { errors = [], currentETag } = refusal ?? {};
  return (
    <>
      <SettingForm
        title="New Batch Job"
        submitLabel="Review exact job"
        savingLabel="Reviewing…"
        saving={{ isPending, problem: '' }}
        onSubmit={run}
        onCancel={onCancel}
      >
        <BatchJobFields draft={draft} onChange={change} />
        {refusal && (
          <InlineNotice ref={showWhole} variant="danger">
            {errors.length > 1 ? (
              <ul className="grid gap-1">
                {errors.map((error, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: several tags may have the same fault
                  <li key={index}>{error}</li>
                ))}
              </ul>
            ) : (
              errors[0]
            )}
            {currentETag && (
              <NoticeButton
                onClick={() => {
                  // Only the draft changes here. The user has to ask for a review again, which
                  // then checks the new ETag.
                  onDraft({ eTag: currentETag });
                  setRefusal(undefined);
                }}
              >
                Use current ETag {currentETag}
              </NoticeButton>
            )}
          </InlineNotice>
        )}
      </SettingForm>
      {review && (
        <BatchJobReview
          key={review.preview.config.clientRequestToken}
          preview={review.preview}
          isOutdated={JSON.stringify(config) !== JSON.stringify(review.of)}
          onCreated={onCreated}
        />
      )}
    </>
  );
}

/** It may lie below the end of the dialog. */
const showWhole = (notice: HTMLElement | null) => notice?.scrollIntoView({ block: 'nearest' });

/**
 * A refused preview brings its own list of errors, and perhaps the current ETag. Other failures,
 * and replies with no errors in them, become a single message, so there is always something to
 * show.
 */
function refusalOf(error: unknown): Refusal {
  if (error instanceof RequestFailure) {
    const { errors, currentETag } = error.reply as BatchPreviewRefusal;
    if (errors?.length) return { errors, currentETag };
  }
  return { errors: [messageOf(error, 'Invalid job configuration')] };
}
