/*
 * Places the transfers in a scrolling box and mounts only those near the visible part. It also
 * keeps which button waits for a second click, and hands each row its own rate, busy flag and
 * armed button.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { useRef, useState } from 'react';
import type { TransferRates } from './feed/transferRates.ts';
import type { TransferAction, TransferRow } from './rows/transferRow.ts';
import { TransferListRow } from './TransferListRow.tsx';
import { transferKindLabels } from './transferTables.ts';

interface TransferRowsProps {
  rows: readonly TransferRow[];
  rates: TransferRates;
  busyId: string | undefined;
  onAction: (row: TransferRow, action: TransferAction) => void;
}

/** The transfers, of which only those in sight are mounted: there may be hundreds, and many change every second. */
export function TransferRows({ rows, rates, busyId, onAction }: TransferRowsProps) {
  // One value for the whole list, so arming a button disarms the one before it. It lives here and
  // not in a row, as rows are unmounted when they scroll away.
  const [armed, setArmed] = useState<string>();
  const box = useRef<HTMLDivElement>(null);
  const list = useVirtualizer({
    count: rows.length,
    getScrollElement: () => box.current,
    // Measured heights are kept under this key. With the id they stay with their transfer when
    // rows are added or change places.
    getItemKey: (index) => rows[index]!.id,
    // A height in pixels that counts until measureElement has measured the mounted row.
    estimateSize: () => 104,
    overscan: 4,
  });
  return (
    <div ref={box} className="min-h-0 flex-1 overflow-y-auto">
      <ul aria-label="Transfers" className="relative" style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ index, key, start }) => {
          const row = rows[index]!;
          return (
            <li
              key={key}
              ref={list.measureElement}
              data-index={index}
              aria-posinset={index + 1}
              aria-setsize={rows.length}
              aria-label={`${transferKindLabels[row.kind]}: ${row.title}`}
              tabIndex={-1}
              className="absolute inset-x-0 -outline-offset-2"
              style={{ top: start }}
            >
              <TransferListRow
                row={row}
                rate={rates[row.id]?.rate}
                isBusy={busyId === row.id}
                armed={armed?.startsWith(row.id) ? armed : undefined}
                onArm={setArmed}
                onAction={onAction}
              />
            </li>
          );
        })}
      </ul>
    </div>
  );
}
