/*
 * Shows one listed function with a button to load it for redeployment and one to delete it.
 * Loading asks for a plan and hands it to the parent, and a failure on either side of that ends in
 * a toast. Whether redeploying is open to the user comes from the eligibility passed in and from
 * any deployment that is running.
 */
import type { FunctionSummary } from '@corvane/bridge/lambda/functions.ts';
import type { RedeployEligibility, RedeployPlan } from '@corvane/bridge/lambda/redeploy.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Badge, ObstacleButton, useToast } from '../../ui/index.ts';
import { useReadOnlyRefusal } from '../../workbench/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';

interface Props {
  listed: FunctionSummary;
  bucketName: string;
  /** Nothing until it is known. */
  eligibility: RedeployEligibility | undefined;
  isDeploying: boolean;
  onLoad: (plan: RedeployPlan) => Promise<void>;
  onDelete: () => Promise<void>;
}

/** A function that Corvane has made, to be changed or deleted. */
export function ExistingFunctionCard({
  listed,
  bucketName,
  eligibility,
  isDeploying,
  onLoad,
  onDelete,
}: Props) {
  const { functionName, functionArn, runtime, memorySize, description, lastModified } = listed;
  const { push } = useToast();
  // This holds back Delete alone. Redeploy stays available, since its click only prepares a plan
  // and loads it.
  const refusal = useReadOnlyRefusal();
  const loading = useSingleFlight(async () => {
    try {
      const { region } = functionPlaceOf(functionArn);
      const asked = api.lambdaBuilderPrepareRedeploy({ functionArn, bucketName, region });
      // onLoad is awaited inside the try, so an error while the plan is taken up is shown just
      // like a failed request.
      await onLoad(await answerOf(asked, 'Could not load the function for redeploy'));
    } catch (error) {
      push({ variant: 'error', title: 'Redeploy unavailable', message: messageOf(error, '') });
    }
  });
  const deletion = useSingleFlight(onDelete);
  // Only an explicit false yields a reason. An entry marked redeployable leaves this undefined,
  // whatever its reason says, so the card shows no "Can't redeploy" line.
  const reason = eligibility?.redeployable === false ? eligibility.reason : undefined;
  // A running deployment comes before everything else. After that, missing eligibility means the
  // check is still awaited, and a known one gives its reason, or undefined, which leaves the
  // button free.
  const obstacle = isDeploying
    ? 'A deployment is running.'
    : eligibility
      ? reason
      : 'Checking whether this function can be redeployed...';
  return (
    <li className="grid gap-1.5 rounded-md border border-line p-3 text-xs">
      <code className="wrap-anywhere font-medium">{functionName}</code>
      <span className="flex items-center gap-2 text-muted">
        <Badge variant="outline">{runtime}</Badge>
        {memorySize} MB
      </span>
      {description && <span className="line-clamp-2 text-muted">{description}</span>}
      {reason && <span className="wrap-anywhere text-muted">Can't redeploy: {reason}</span>}
      {lastModified && <span className="text-muted">{formatDateTime(lastModified)}</span>}
      <div className="mt-1 flex gap-2">
        <ObstacleButton
          variant="outline"
          size="sm"
          aria-label={`Redeploy ${functionName}`}
          obstacle={obstacle}
          loading={loading.isPending}
          onClick={loading.run}
        >
          Redeploy
        </ObstacleButton>
        <ObstacleButton
          variant="ghost"
          size="sm"
          className="text-danger"
          aria-label={`Delete ${functionName}`}
          obstacle={refusal?.title}
          loading={deletion.isPending}
          onClick={deletion.run}
        >
          Delete
        </ObstacleButton>
      </div>
    </li>
  );
}
