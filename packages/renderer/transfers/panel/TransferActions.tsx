import { Button } from '../../ui/index.ts';
import type { TransferAction, TransferRow } from './rows/transferRow.ts';
import { CONFIRM_TRANSFER_ACTIONS, transferActionIcons, transferActionLabels } from './transferTables.ts';

export interface TransferActionsProps {
  row: TransferRow;
  isBusy: boolean;
  /** The button that waits for a second click, as "<row id>:<action>". */
  armed: string | undefined;
  onArm: (button: string | undefined) => void;
  onAction: (row: TransferRow, action: TransferAction) => void;
}

/** A transfer's buttons. What throws work away asks for a second click. */
export function TransferActions({ row, isBusy, armed, onArm, onAction }: TransferActionsProps) {
  return row.actions.map((action) => {
    const button = `${row.id}:${action}`;
    const isArmed = armed === button;
    const mustConfirm = [action, `${row.kind}:${action}`].some((name) => CONFIRM_TRANSFER_ACTIONS.has(name));
    const name = transferActionLabels[action];
    const label = isArmed ? `Confirm ${name.toLowerCase()}` : name;
    const Icon = transferActionIcons[action];
    return (
      <Button
        key={action}
        variant={isArmed ? 'destructive' : 'outline'}
        size="sm"
        disabled={isBusy}
        aria-label={`${label} ${row.title}`}
        onClick={({ currentTarget, detail }) => {
          // A double click is one answer, not two.
          if (mustConfirm && (!isArmed || detail > 1)) return onArm(button);
          onArm(undefined);
          // The button may be gone afterwards, and the keyboard goes on from its row.
          currentTarget.closest('li')?.focus();
          onAction(row, action);
        }}
      >
        <Icon aria-hidden />
        {label}
      </Button>
    );
  });
}
