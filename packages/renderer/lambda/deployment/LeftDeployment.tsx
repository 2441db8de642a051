/*
 * Shows a bucket's deployment that is known from outside this component, first as a status line
 * while it runs and then as an error with its report. It renders nothing when none is known.
 */
import { InlineNotice, NoticeButton, Spinner } from '../../ui/index.ts';
import { DeploymentReport } from './DeploymentReport.tsx';
import { useBucketDeployment } from './leftDeployments.ts';

/** Lets whoever has closed the builder during a deployment find that again, also when it has failed since. */
export function LeftDeployment({ bucketName }: { bucketName: string }) {
  // Calling note without an argument is what Dismiss does, to make the failed deployment go away.
  const { known, note } = useBucketDeployment(bucketName);
  if (!known) return null;
  const { functionName, steps, isDeploying, error, report } = known;
  if (isDeploying) {
    // The last step that has left pending is the current one: if the first two of five have
    // started, it is the second. Before any has started there is none, and the text falls back to
    // reading the account. A failed step while the deployment still runs means that the rollback
    // is under way.
    const step = steps.findLast(({ status }) => status !== 'pending');
    return (
      <p
        role="status"
        className="mb-6 flex items-center gap-2 rounded-md border border-line px-4 py-3 text-sm"
      >
        <Spinner />
        {step?.status === 'failed'
          ? `What the deployment of ${functionName} has made is taken back…`
          : `${functionName} is being deployed: ${step?.label ?? 'Reading the account'}…`}
      </p>
    );
  }
  return (
    <div className="mb-6 grid gap-3">
      <InlineNotice variant="danger" title={`The deployment of ${functionName} has failed`}>
        {error}
        <NoticeButton onClick={() => note()}>Dismiss</NoticeButton>
      </InlineNotice>
      {report && <DeploymentReport report={report} />}
    </div>
  );
}
