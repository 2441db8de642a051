import { usePricedRegion } from '../../connections/index.ts';
import { Acknowledgement } from '../../ui/index.ts';

interface Props {
  isTicked: boolean;
  disabled: boolean;
  onChange: (isTicked: boolean) => void;
  onConfirm: () => void;
}

/** What the user ticks once he has looked over a plan. In sight however long that is, as the way on leads through it. */
export function PlanAcknowledgement({ isTicked, ...props }: Props) {
  const label = `I reviewed the object count${usePricedRegion() && ', request cost'} and warnings`;
  return (
    <div className="shrink-0 border-line border-t px-5 pt-3">
      <Acknowledgement ref={focusWhenDrawn} label={label} checked={isTicked} {...props}>
        {label}.{' '}
        <span className="text-muted">
          Each object is deleted from the old folder only after its copy is verified; existing objects at the
          destination are never overwritten.
        </span>
      </Acknowledgement>
    </div>
  );
}

/** Who has looked over the plan needs Space and Enter only. */
const focusWhenDrawn = (box: HTMLElement | null) => box?.focus();
