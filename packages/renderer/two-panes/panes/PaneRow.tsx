import { visibleName } from '@corvane/bridge/visibleText.ts';
import { columnClasses, NameCells } from '../../objects/index.ts';
import { SelectBox } from '../../ui/index.ts';
import { formatPaneBytes } from '../formatPaneBytes.ts';
import type { PaneEntry, Side } from '../paneState.ts';

interface Props {
  side: Side;
  entry: PaneEntry;
  /** The row's place in the whole list. */
  index: number;
  /** In pixels. */
  top: number;
  /** Whether Tab leads to this row. */
  isCurrent: boolean;
  isSelected: boolean;
  onFocus: () => void;
  /** With `range`, everything from the entry that was selected last. */
  onToggle: (range: boolean) => void;
  onOpen: () => void;
}

/** The column of the sizes, which a narrow pane keeps, too. */
export const sizeColumn = 'w-20 shrink-0 truncate px-2 text-right tabular-nums';

/** A file or folder of a pane. A click opens a folder, and selects a file. */
export function PaneRow({
  side,
  entry: { key, name, size, isFolder },
  index,
  top,
  isCurrent,
  isSelected,
  onFocus,
  onToggle,
  onOpen,
}: Props) {
  return (
    <tr
      data-row={index}
      aria-rowindex={index + 2}
      aria-selected={isSelected}
      tabIndex={isCurrent ? 0 : -1}
      onFocus={onFocus}
      onClick={({ target, shiftKey, ctrlKey, metaKey, detail }) => {
        if ((target as Element).closest('input')) return;
        if (isFolder && !shiftKey && !ctrlKey && !metaKey) onOpen();
        else if (detail <= 1) onToggle(shiftKey);
      }}
      className="absolute inset-x-0 flex h-8 scroll-mt-8 items-center rounded-md -outline-offset-2 hover:bg-hover aria-selected:bg-selected"
      style={{ top }}
    >
      <td className={columnClasses.select}>
        <SelectBox
          label={`Select ${visibleName(name)} in ${side} pane`}
          isSelected={isSelected}
          onToggle={onToggle}
          tabIndex={-1}
        />
      </td>
      <NameCells name={name} isFolder={isFolder} title={visibleName(key)} />
      <td className={`${sizeColumn} text-muted`}>{!isFolder && formatPaneBytes(size)}</td>
    </tr>
  );
}
