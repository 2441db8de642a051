/*
 * Renders four buttons, copy and move in either direction, all built by one function and all
 * leading to the same `transfer`. The comparison is passed along to it.
 */
import { ArrowLeft, ArrowRight } from 'lucide-react';
import { Button, Separator } from '../../ui/index.ts';
import type { Comparison } from '../comparison/useComparison.ts';
import { otherSide, type Side, type TwoPanes } from '../paneState.ts';
import type { Transfer } from './transferReview.ts';
import { useTransfer } from './useTransfer.ts';

interface Props {
  panes: TwoPanes;
  comparison: Comparison;
}

/** Copy and move what is selected in one pane to the other; between two buckets only. */
export function TransferButtons({ panes, comparison }: Props) {
  const transfer = useTransfer(panes, comparison);
  // `from` is the source; the target is always the other side. A button needs a selection in its
  // source, a bucket in its target and no work under way. The label names the target, as in "Copy
  // what is selected to the right pane", since the arrow is hidden from screen readers.
  const buttonFor = (from: Side, operation: Transfer['operation']) => (
    <Button
      variant="outline"
      size="sm"
      aria-label={`${operation === 'copy' ? 'Copy' : 'Move'} what is selected to the ${otherSide[from]} pane`}
      disabled={panes.isWorking || panes[from].selected.size === 0 || !panes[otherSide[from]].bucket}
      onClick={() => transfer(from, operation)}
    >
      {from === 'right' && <ArrowLeft aria-hidden />}
      {operation === 'copy' ? 'Copy' : 'Move'}
      {from === 'left' && <ArrowRight aria-hidden />}
    </Button>
  );
  return (
    <div className="grid gap-2">
      {buttonFor('left', 'copy')}
      {buttonFor('right', 'copy')}
      <Separator />
      {buttonFor('left', 'move')}
      {buttonFor('right', 'move')}
    </div>
  );
}
