import { Trash2 } from 'lucide-react';
import { formatCount } from '../../formatNumbers.ts';
import { formatObjectSize } from '../../formatObjectSize.ts';
import { Badge, Button, PropertyRow } from '../../ui/index.ts';
import type { ObjectListItem, OpenTool } from '../../window/index.ts';
import { countDeletionItems } from '../delete/deletionItems.ts';

interface Props {
  items: readonly ObjectListItem[];
  openTool: OpenTool;
  onClear: () => void;
}

/** The checked files and folders as one. */
export function SelectionSummary({ items, openTool, onClear }: Props) {
  const sizes = items.map(({ size }) => size).filter((size) => size !== undefined);
  const unknown = items.length - sizes.length;
  const total = sizes.reduce((sum, size) => sum + size, 0);
  return (
    <div className="py-4">
      <PropertyRow label="Count" value={countDeletionItems(items)} />
      <PropertyRow
        label="Total size"
        value={
          <span className="flex flex-wrap items-center gap-2">
            {formatObjectSize(total)}
            {unknown > 0 && (
              <Badge
                variant="outline"
                title="Some selected objects don't have a known size yet — the total is a lower bound."
              >
                {formatCount(unknown)} unknown
              </Badge>
            )}
          </span>
        }
      />
      <div className="mt-3 flex flex-wrap gap-1.5">
        <Button
          size="sm"
          variant="outline"
          className="text-danger"
          onClick={() => openTool('selection-delete')}
        >
          <Trash2 />
          Delete {formatCount(items.length)}
        </Button>
        <Button size="sm" variant="outline" onClick={onClear}>
          Clear selection
        </Button>
      </div>
    </div>
  );
}
