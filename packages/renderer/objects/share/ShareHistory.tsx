/*
 * Renders the records of an object's links with label, expiry and a button to forget each. It
 * keeps no state: a press hands the record's id to `onForget`, and the row goes once the owner
 * passes a shorter `shares`.
 */
import type { ShareRecord } from '@corvane/bridge/delivery/shares.ts';
import { Trash2 } from 'lucide-react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { IconButton } from '../../ui/index.ts';

interface ShareHistoryProps {
  /** The newest first. */
  shares: readonly ShareRecord[];
  onForget: (id: string) => void;
}

/** The links that were made for an object before. They themselves are kept nowhere. */
export function ShareHistory({ shares, onForget }: ShareHistoryProps) {
  // At most 20 rows are shown. They are the latest ones only because the list arrives sorted, and
  // forgetting one lets the 21st move up. Expiry is judged at render time, so a row turns to
  // “Expired” with the next render after its end.
  return (
    <section aria-label="Share history for this object" className="grid gap-1.5">
      <h3 className="font-medium">Share history for this object</h3>
      <ul className="max-h-40 divide-y divide-line overflow-y-auto rounded-md border border-line">
        {shares.slice(0, 20).map(({ id, label, expiresAt }) => (
          <li key={id} className="flex items-center gap-3 py-1 pr-1 pl-3">
            <span className="wrap-anywhere min-w-0 flex-1">{label || 'Unlabelled share'}</span>
            <span className="text-muted text-xs">
              {Date.parse(expiresAt) <= Date.now() ? 'Expired' : `Expires ${formatDateTime(expiresAt)}`}
            </span>
            <IconButton compact label="Forget metadata" onClick={() => onForget(id)}>
              <Trash2 className="text-muted" />
            </IconButton>
          </li>
        ))}
      </ul>
      <p className="text-muted text-xs">Forgetting metadata does not revoke the signed URL.</p>
    </section>
  );
}
