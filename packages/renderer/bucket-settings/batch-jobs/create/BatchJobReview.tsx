/*
 * Shows the answer to a preview and creates a job from that same answer, never from the form. The
 * button works only after the confirmation is ticked; then the preview goes to the create request,
 * and the parent hears of it once that has succeeded. A failure stays in the panel, where the same
 * job can be sent again. The parent mounts a new panel for each preview, which also clears the
 * confirmation and any problem.
 */
import type { BatchJobPreview, BatchOperation } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { useLayoutEffect, useRef, useState } from 'react';
import { regionNames } from '../../../text/awsRegions.ts';
import { Acknowledgement, Button, ExactName, InlineNotice, PropertyRow } from '../../../ui/index.ts';
import { useFocusAfterWork } from '../../setting/useFocusAfterWork.ts';
import { useSettingChange } from '../../setting/useSettingChange.ts';
import { batchOperations } from '../batchOperations.ts';
import { ExactRow } from '../ExactRow.tsx';
import { placeOfReport } from '../placeOfReport.ts';
import { useCreateBatchJob } from '../useBatchJobs.ts';
import { BatchManifestPreview } from './BatchManifestPreview.tsx';

interface Props {
  /** Mount it anew for each. */
  preview: BatchJobPreview;
  /** The user has filled in something else since. */
  isOutdated: boolean;
  /**
   * Called only after the job was made, with the preview it was made from, so the parent can go to
   * its Region.
   */
  onCreated: (preview: BatchJobPreview) => void;
}

/** Shows a job as it will be made, with its objects and costs, and makes exactly that once the user has confirmed it. */
export function BatchJobReview({ preview, isOutdated, onCreated }: Props) {
  const { config, region, warnings } = preview;
  // Survives a failed attempt, so the user can try again without ticking it a second time.
  const [isConfirmed, setConfirmed] = useState(false);
  const create = useCreateBatchJob();
  const { run, isPending, problem } = useSettingChange(
    async () => {
      // The whole preview is passed on, with its token. A repeated attempt thus sends the same
      // token, by which S3 recognizes a request it already has and does not make a second job.
      const { jobId } = await create(preview);
      // Not reached if the creation throws. The form then stays open and the problem appears above
      // the button.
      onCreated(preview);
      return { title: 'Batch job created', message: `Job ${jobId}` };
    },
    { title: 'Create failed', permission: 's3:CreateJob' },
  );
  // The button is disabled while the request runs and would lose the focus, so it gets it back
  // afterwards and the keyboard can be used to try again.
  const button = useFocusAfterWork(isPending);

  const panel = useRef<HTMLElement>(null);
  // Runs once for each mounted panel, so a new review takes the focus but later changes to the
  // form do not steal it. Focusing without scrolling leaves the movement to the second call, which
  // scrolls no further than needed. The section can take the focus only because of its tabIndex.
  useLayoutEffect(() => {
    panel.current!.focus({ preventScroll: true });
    panel.current!.scrollIntoView({ block: 'nearest' });
  }, []);

  return (
    <section
      ref={panel}
      aria-label="Batch job review"
      tabIndex={-1}
      data-unsaved
      className="grid grid-cols-1 gap-4 rounded-md border border-line-strong p-4 outline-none"
    >
      <h4 className="font-medium">
        {batchOperations[config.operation.type]}
        <span className="font-normal text-muted"> · priority {config.priority}</span>
      </h4>
      <BatchManifestPreview {...preview} />
      <div className="border-line border-t pt-2">
        <ExactRow label="Objects in" text={preview.manifest.sourceBucket} />
        <ExactRow
          label="Manifest"
          text={`${config.manifest.location.objectArn} @ ${preview.manifest.eTag}`}
        />
        <OperationRow operation={config.operation} />
        <ExactRow label="IAM role" text={config.roleArn} />
        <ExactRow label="Report" text={config.report && placeOfReport(config.report)} />
        <PropertyRow label="Runs in" value={regionNames[region] ?? region} />
      </div>
      {warnings.map((warning) => (
        <p key={warning} className="text-muted text-xs">
          {warning}
        </p>
      ))}
      {isOutdated && (
        <InlineNotice variant="warning" title="You have changed the form since">
          This job is the one that was reviewed. Review again to have your changes in it.
        </InlineNotice>
      )}
      <Acknowledgement
        label="Confirm exact Batch Operations job"
        checked={isConfirmed}
        disabled={isPending}
        onChange={setConfirmed}
        onConfirm={run}
      >
        I reviewed the exact operation, locked manifest ETag, IAM role, report location, and billable impact.
      </Acknowledgement>
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
      <Button
        ref={button}
        className="justify-self-start"
        disabled={!isConfirmed}
        loading={isPending}
        loadingText="Creating…"
        onClick={run}
      >
        Create suspended job
      </Button>
    </section>
  );
}

/** What it does to each object, beyond its name. */
function OperationRow({ operation }: { operation: BatchOperation }) {
  // Follows the type of the operation, which also tells TypeScript which details it has. Deleting
  // tags has none, so that row is left out.
  switch (operation.type) {
    case 'S3PutObjectTagging':
      return (
        <PropertyRow
          label="Tags"
          value={
            <ul>
              {operation.tagSet.map(({ key, value }) => (
                <li key={key}>
                  <ExactName name={`${key}=${value}`} />
                </li>
              ))}
            </ul>
          }
        />
      );
    case 'S3PutObjectCopy':
      return <ExactRow label="Copies go to" text={operation.targetResource} />;
    case 'S3InitiateRestoreObject': {
      // Only two tiers can be chosen in the form, so whatever is not BULK is Standard: 3 days with
      // BULK reads “For 3 day(s), tier Bulk”.
      const tier = operation.glacierJobTier === 'BULK' ? 'Bulk' : 'Standard';
      return <PropertyRow label="Restore" value={`For ${operation.expirationInDays} day(s), tier ${tier}`} />;
    }
    case 'LambdaInvoke':
      return <ExactRow label="Function" text={operation.functionArn} />;
    case 'S3DeleteObjectTagging':
      return null;
  }
}
