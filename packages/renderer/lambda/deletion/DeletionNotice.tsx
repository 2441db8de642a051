/*
 * Turns the outcome of a deletion into one notice: a warning when the function is gone, a danger
 * when it is not. It keeps no state, so the text follows from `deletion` alone and the notice
 * stays until the owner reacts to `onDismiss`. Leftovers are grouped by the advice for them, so
 * that the same advice is not repeated for each resource.
 */
import { Fragment } from 'react';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';
import type { Deletion } from './useFunctionDeletion.ts';

interface Props {
  /**
   * Holds the cleanup result together with the name of the function, which the title needs.
   */
  deletion: Deletion;
  onDismiss: () => void;
}

/** Says what a deletion has removed besides the function, and what it has left. */
export function DeletionNotice({ deletion, onDismiss }: Props) {
  const { success, functionName, errors, manualCleanup } = deletion;
  // Removed triggers are named only after a failure, when the function still exists but this
  // bucket no longer starts it. Orphans are named either way, since they belonged to other
  // functions.
  const { removedTriggerIds: triggers, removedOrphanTriggerIds: orphans } = deletion;
  /** What only the user can tell whether it is needed, by what to do about it. */
  const left = Object.entries(
    Object.groupBy(
      manualCleanup.filter(({ rollback }) => rollback === 'pending'),
      ({ cleanup }) => cleanup,
    ),
  );
  // Two pending leftovers with the same `cleanup` text become one list item, their names parted by
  // a comma and the advice once at the end.
  return (
    <InlineNotice
      variant={success ? 'warning' : 'danger'}
      title={success ? `${functionName} is deleted` : `${functionName} could not be deleted`}
    >
      <div className="wrap-anywhere grid select-text gap-1.5">
        {errors.map((error) => (
          <p key={error}>{error}</p>
        ))}
        {!success && triggers.length > 0 && (
          <p>Its triggers are gone from this bucket already: {triggers.join(', ')}.</p>
        )}
        {orphans.length > 0 && (
          <p>
            S3 also required removing {orphans.length} trigger(s) whose Lambda function no longer exists:{' '}
            {orphans.join(', ')}.
          </p>
        )}
        {left.length > 0 && (
          <>
            <p>Still there:</p>
            <ul className="list-disc pl-4">
              {left.map(([advice, found = []]) => (
                <li key={advice}>
                  {found.map(({ type, identifier }, index) => (
                    <Fragment key={type + identifier}>
                      {index > 0 && ', '}
                      {type} <code>{identifier}</code>
                    </Fragment>
                  ))}
                  . {advice}
                </li>
              ))}
            </ul>
          </>
        )}
      </div>
      <NoticeButton onClick={onDismiss}>Dismiss</NoticeButton>
    </InlineNotice>
  );
}
