/*
 * Turns the shared transfer activity into a button whose accessible name has the exact counts,
 * while its badge is cut off for width.
 */
import { ArrowDownUp } from 'lucide-react';
import { transfersPanelStore } from '../../transfers/index.ts';
import { AttentionDot, Badge, IconButton } from '../../ui/index.ts';
import { useTransferActivity } from './useTransferActivity.ts';

/** Says how many transfers run, and opens their panel. Not there while nothing is going on. */
export function TransfersToolbarButton() {
  const { active, attention, isAny, isStuck } = useTransferActivity();
  // Edits in progress count here too, so the button can appear with "0 active" and no badge.
  if (!isAny) return null;
  const waiting = attention > 0 ? `, ${attention} paused or need attention` : '';
  // With 150 active the badge shows "99+" and is hidden from screen readers, which get 150 from
  // the label.
  return (
    <IconButton
      data-testid="transfers-toolbar-button"
      label={`Transfers: ${active} active${waiting}`}
      className="relative w-auto min-w-control px-2"
      onClick={() => transfersPanelStore.getState().setOpen(true)}
    >
      <ArrowDownUp aria-hidden />
      {active > 0 && (
        <Badge aria-hidden className="rounded-full tabular-nums">
          {active > 99 ? '99+' : active}
        </Badge>
      )}
      {isStuck && <AttentionDot />}
    </IconButton>
  );
}
