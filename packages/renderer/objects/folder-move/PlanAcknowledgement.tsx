/*
 * Asks the user to confirm that he has looked over a plan, and explains when objects are deleted;
 * the tick itself is kept by the caller.
 */
import { usePricedRegion } from '../../connections/index.ts';
import { FramedAcknowledgement } from '../../ui/index.ts';

interface Props {
  isTicked: boolean;
  disabled: boolean;
  onChange: (isTicked: boolean) => void;
  onConfirm: () => void;
}

/** What the user ticks once he has looked over the plan of a move. */
export function PlanAcknowledgement({ isTicked, ...props }: Props) {
  // Where nothing is billed the region is '', which adds no text here; `undefined` would be
  // printed as a word.
  const label = `I reviewed the object count${usePricedRegion() && ', request cost'} and warnings`;
  return (
    <FramedAcknowledgement label={label} checked={isTicked} {...props}>
      {label}.{' '}
      <span className="text-muted">
        Each object is deleted from the old folder only after its copy is verified; existing objects at the
        destination are never overwritten.
      </span>
    </FramedAcknowledgement>
  );
}
