/*
 * Offers a lifecycle rule with a number of days to choose, and hands that number to onApply. The
 * typed text is the state, and the number is derived from it on each render, so the two cannot
 * drift apart.
 */
import { useState } from 'react';
import { Button } from '../../ui/index.ts';
import { DaysField } from './DaysField.tsx';
import { readDays } from './parkedUploads.ts';

interface Props {
  /**
   * Decided by the caller; the sentence it brings up speaks of 7 days, whatever is typed in the
   * field.
   */
  hasOld: boolean;
  /**
   * Blocks the button for reasons outside this box.
   */
  isHeld: boolean;
  onApply: (days: number) => void;
}

/** Offers the rule by which S3 ends unfinished uploads by itself. */
export function AutoAbortBox({ hasOld, isHeld, onApply }: Props) {
  // Kept as text, so that the field can be empty while another number is typed.
  const [typed, setTyped] = useState('7');
  // Text without a usable number and 0 both count as no days: the button is disabled, and onApply
  // is not called.
  const days = readDays(typed);
  return (
    <section className="grid gap-2 rounded-lg border border-line bg-canvas p-4">
      <h3 className="font-medium">Stop paying for ghost uploads going forward</h3>
      <p className="text-muted">
        Install a lifecycle rule that auto-aborts incomplete multipart uploads after a set number of days.
        Your other rules stay as they are.{' '}
        {hasOld && <span className="text-warning">You have uploads older than 7 days right now.</span>}
      </p>
      <div className="flex items-center gap-2">
        <DaysField name="Auto-abort incomplete uploads after days" min={1} days={typed} onChange={setTyped} />
        <Button variant="outline" disabled={isHeld || !days} onClick={() => days && onApply(days)}>
          Apply rule
        </Button>
      </div>
    </section>
  );
}
