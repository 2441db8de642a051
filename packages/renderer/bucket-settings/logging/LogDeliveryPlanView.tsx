/*
 * Reads the delivery plan for one target and draws one of three states: a spinner, a failure, or
 * the explanation with its policy statement. The target follows the user's typing, so the view
 * falls back to the spinner whenever the plan for the present text is not there yet.
 */
import { RequestFailure } from '../../answers/answerOf.ts';
import { InlineNotice, NoticeButton, Spinner } from '../../ui/index.ts';
import type { LogDestination } from './useBucketLogging.ts';
import { useLoggingDeliveryPlan } from './useLoggingDeliveryPlan.ts';

interface Props {
  bucketName: string;
  target: LogDestination;
}

/** What Corvane would write into the target's policy so that S3 can deliver the log, or why it would not. */
export function LogDeliveryPlanView({ bucketName, target }: Props) {
  const reading = useLoggingDeliveryPlan(bucketName, target);
  if (reading.isPending)
    return (
      <p role="status" className="flex items-center gap-2 text-muted text-xs">
        <Spinner /> Checking the target bucket policy…
      </p>
    );
  // Holds only when no plan was ever loaded for this target, so below this branch `reading.data`
  // is set.
  if (reading.isLoadingError)
    return (
      <InlineNotice variant="danger">
        {reading.error.message}
        {!isAboutText(reading.error) && (
          <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
            Try again
          </NoticeButton>
        )}
      </InlineNotice>
    );

  const { status, explanation, statement } = reading.data.plan;
  // Colours the explanation only. With `acl-delivery` the text is a warning and the statement is
  // still shown; `already-granted` alone hides it.
  const isLeftAlone = status === 'acl-delivery' || status === 'policy-unreadable';
  return (
    <div data-testid="logging-delivery-plan" data-status={status} className="grid gap-2">
      <p className={`wrap-anywhere select-text text-xs ${isLeftAlone ? 'text-warning' : 'text-muted'}`}>
        {explanation}
      </p>
      {status !== 'already-granted' && (
        <section aria-label="Log delivery policy statement">
          <pre className="max-h-64 select-text overflow-auto rounded-md border border-line bg-canvas p-3 font-mono text-code">
            {JSON.stringify(statement, null, 2)}
          </pre>
        </section>
      )}
    </div>
  );
}

/** Only another bucket or prefix helps then. */
function isAboutText(error: Error): boolean {
  // An error without a code gives false, which keeps the “Try again” button.
  return error instanceof RequestFailure && error.code === 'ValidationError';
}
