import { formatCount } from '../../formatNumbers.ts';
import { Button, FramedDialogFooter } from '../../ui/index.ts';

interface Props {
  /** How many objects are still as they were. */
  left: number;
  /** Goes back to what was filled in, for these objects alone. */
  onTryAgain: () => void;
  onClose: () => void;
}

/** What can be done after a run over many objects. */
export function BulkOutcomeFooter({ left, onTryAgain, onClose }: Props) {
  return (
    <FramedDialogFooter>
      <Button variant={left > 0 ? 'outline' : 'default'} onClick={onClose}>
        Close
      </Button>
      {left > 0 && <Button onClick={onTryAgain}>Try {formatCount(left)} again</Button>}
    </FramedDialogFooter>
  );
}
