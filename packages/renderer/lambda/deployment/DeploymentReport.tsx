/*
 * Renders how a deployment or rehearsal ended: a status sentence, the error if it failed, a row
 * for each listed resource, the full log, and buttons that hand the report on. Everything on
 * screen is derived from the report prop, and no state is kept here. Copying and saving share one
 * serialized text, so both give out the whole report, including fields that the view leaves out.
 */
import { Button, CollapsibleSection, FieldHint, useCopyText, useToast } from '../../ui/index.ts';
import type { DeploymentState } from '../form/deploymentState.ts';

/**
 * The state may hold no report yet. This type takes that absence out, so a caller has to check for
 * one before rendering.
 */
type Report = NonNullable<DeploymentState['report']>;

/** How a deployment or a rehearsal has ended, and what became of each thing that it had touched. */
export function DeploymentReport({ report }: { report: Report }) {
  // A report without resources gets an empty list, which the empty:hidden class then keeps from
  // taking up space.
  const { success, mode, error, resources = [], progress } = report;
  const copyText = useCopyText();
  const { push } = useToast();
  const text = JSON.stringify(report, null, 2);
  const copy = () =>
    copyText(text, {
      copied: { title: 'Copied!', message: 'Deployment report copied to clipboard' },
      failed: { message: 'Could not copy. Download the report instead.' },
    });
  const save = async () => {
    const saved = await api.saveTextFile({ name: 'corvane-lambda-deployment-report.json', text });
    // Cancelling the file dialog is the user's own choice and stays silent. A toast appears only
    // when writing failed.
    if (!saved.success && !saved.canceled)
      push({ variant: 'error', title: 'The report could not be saved', message: saved.error });
  };
  return (
    <section
      aria-label="Deployment resource and cleanup report"
      className="grid gap-3 rounded-md border border-line p-4"
    >
      <header>
        <h3 className="font-medium text-sm">
          {mode ? 'Local rollback rehearsal — no AWS calls' : 'Deployment resource and cleanup report'}
        </h3>
        <p className="text-muted text-xs">{statusOf(report)}</p>
      </header>
      {!success && error && (
        <FieldHint variant="error" className="wrap-anywhere select-text">
          {error}
        </FieldHint>
      )}
      <ul className="grid gap-2 empty:hidden">
        {resources.map(({ identifier, action, rollback, error: fault, cleanup }) => (
          <li key={identifier + action} className="rounded-md bg-canvas px-3 py-2 text-xs">
            <code className="wrap-anywhere select-text">{identifier}</code>
            <p className="text-muted">
              {action} · {success ? 'applied' : rollback}
            </p>
            {fault && <FieldHint variant="error">{fault}</FieldHint>}
            {rollback === 'failed' && <p>{cleanup}</p>}
          </li>
        ))}
      </ul>
      <CollapsibleSection title="Complete stage and rollback log">
        <pre className="wrap-anywhere max-h-60 select-text overflow-y-auto whitespace-pre-wrap rounded-md bg-canvas p-3 font-mono text-xs">
          {progress.join('\n')}
        </pre>
      </CollapsibleSection>
      <div className="flex gap-2">
        <Button variant="outline" size="sm" onClick={copy}>
          Copy deployment report
        </Button>
        <Button variant="outline" size="sm" onClick={save}>
          Download deployment report
        </Button>
      </div>
    </section>
  );
}

/**
 * Success is tested first, so a rollback status on a successful report has no effect. Any status
 * other than incomplete or completed, a missing one included, reads as nothing to roll back.
 */
function statusOf({ success, rollbackStatus }: Report): string {
  if (success) return 'Deployment completed.';
  if (rollbackStatus === 'incomplete') return 'Rollback needs manual cleanup.';
  return rollbackStatus === 'completed'
    ? 'Registered rollback actions completed. Verify AWS state.'
    : 'Deployment stopped; no rollback actions were needed.';
}
