/*
 * Lists the steps of a deployment with a mark and, where there is one, a detail for each. All of
 * it follows from `steps` and `isDeploying`, so a finished or failed run stays on view as long as
 * its steps do. An empty list counts as all pending and shows nothing unless a deployment is
 * running.
 */
import { Check, Circle, LoaderCircle, Minus, X } from 'lucide-react';
import { Spinner } from '../../ui/index.ts';
import type { DeploymentState } from '../form/deploymentState.ts';

/**
 * Looked up by the status of a step, so a new status needs an entry here. The labels tell screen
 * readers what the icons show.
 */
const marks = {
  pending: <Circle aria-label="Pending" className="text-muted" />,
  in_progress: <LoaderCircle aria-label="In progress" className="animate-spin text-accent" />,
  completed: <Check aria-label="Completed" className="text-success" />,
  failed: <X aria-label="Failed" className="text-danger" />,
  skipped: <Minus aria-label="Skipped" className="text-muted" />,
};

/** How far a deployment is, or has come. */
export function DeploymentProgress({ steps, isDeploying }: Pick<DeploymentState, 'steps' | 'isDeploying'>) {
  // It was refused before its first step.
  if (!isDeploying && steps.every(({ status }) => status === 'pending')) return null;
  // A failed step while the deployment still runs means that the rollback is under way. With
  // `completed`, `failed`, `pending` the spinner shows until `isDeploying` turns false; the failed
  // step then remains without it.
  const isTakenBack = isDeploying && steps.some(({ status }) => status === 'failed');
  return (
    <section aria-label="Deployment Progress" className="grid gap-2">
      <h3 className="font-medium text-sm">Deployment Progress</h3>
      <ol className="grid gap-px overflow-hidden rounded-md border border-line">
        {steps.map(({ id, label, status, detail }) => (
          <li
            key={id}
            className="flex items-start gap-3 px-3 py-2 text-sm [&>svg]:mt-0.5 [&>svg]:size-4 [&>svg]:shrink-0"
          >
            {marks[status]}
            <span className="min-w-0">
              {label}
              {detail && (
                <span
                  className={`wrap-anywhere block text-xs ${status === 'failed' ? 'text-danger' : 'text-muted'}`}
                >
                  {detail}
                </span>
              )}
            </span>
          </li>
        ))}
      </ol>
      {isTakenBack && (
        <p role="status" className="flex items-center gap-2 text-sm">
          <Spinner />
          What was made so far is taken back. This can take a few minutes…
        </p>
      )}
    </section>
  );
}
