import { visibleName } from '@corvane/bridge/visibleText.ts';
import { memo, type Ref } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { SelectBox } from '../../ui/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { ItemButtons } from './ItemButtons.tsx';
import type { ItemActions } from './itemActions.ts';
import { NameCells } from './NameCells.tsx';
import { columnClasses } from './ObjectTable.tsx';
import { useItemGestures } from './useItemGestures.ts';

export interface ObjectRowProps extends ItemActions {
  item: ObjectListItem;
  /** The row's place in the whole list. */
  rowIndex: number;
  rowRef?: Ref<HTMLTableRowElement> | undefined;
  /** Checked. */
  isSelected?: boolean;
  /** Shown in the Inspector. */
  isInspected?: boolean;
  isDownloadPending?: boolean;
  isDeletePending?: boolean;
}

/** One object or folder of the table. It is drawn again only when a property changes. */
export const ObjectRow = memo(function ObjectRow({
  item,
  rowIndex,
  rowRef,
  isSelected = false,
  isInspected = false,
  isDownloadPending = false,
  isDeletePending = false,
  ...actions
}: ObjectRowProps) {
  const { key, displayName, isFolder, size, lastModified } = item;
  const { menu, setMenu, wasUsed, gestures } = useItemGestures(item, actions);

  return (
    <tr
      ref={rowRef}
      tabIndex={0}
      data-row-index={rowIndex}
      data-selected={isSelected || undefined}
      data-menu={menu ? '' : undefined}
      aria-rowindex={rowIndex + 2}
      aria-label={`Open ${isFolder ? 'folder' : 'object'} ${displayName}`}
      aria-current={isInspected || undefined}
      {...gestures}
      className={look}
    >
      <td className={columnClasses.select}>
        <SelectBox
          label={`Select ${displayName}`}
          isSelected={isSelected}
          onToggle={(range) => actions.onToggleSelect(key, { range })}
        />
      </td>
      <NameCells name={displayName} isFolder={isFolder} title={visibleName(key)} />
      <td className={`${columnClasses.size} text-muted`}>{isFolder ? '—' : formatObjectSize(size)}</td>
      <td className={`${columnClasses.lastModified} text-muted`}>
        {lastModified ? formatDateTime(lastModified) : '—'}
      </td>
      <td className={columnClasses.actions} aria-label={`Actions for ${displayName}`}>
        <div data-slot="item-buttons" className={isFolder ? buttonsLook : fileButtonsLook}>
          <ItemButtons
            item={item}
            actions={actions}
            showsIcons={wasUsed}
            isDownloadPending={isDownloadPending}
            isDeletePending={isDeletePending}
            menu={menu}
            onMenuChange={setMenu}
          />
        </div>
      </td>
    </tr>
  );
});

const look = [
  // What is painted of a row is kept while others come and go.
  'contain-paint',
  'relative flex h-8 items-center rounded-md bg-(--fill) -outline-offset-2 *:shrink-0',
  '[--fill:var(--color-surface)] data-selected:[--fill:var(--color-selected)]',
  'hover:not-data-selected:not-aria-[current]:[--fill:var(--color-hover)]',
  // Selected rows that follow each other are one block.
  '[[data-selected]+&]:data-selected:rounded-t-none data-selected:has-[+[data-selected]]:rounded-b-none',
  'aria-[current]:[--fill:color-mix(in_srgb,var(--color-accent)_7%,var(--color-selected))]',
  'aria-[current]:shadow-[inset_3px_0_var(--color-accent)] aria-[current]:[--color-muted:var(--color-ink)]',
  '[--shown:0] hover:[--shown:1] focus-visible:[--shown:1] has-focus-visible:[--shown:1] data-menu:[--shown:1]',
].join(' ');

// Without a column of their own, the buttons cover the row's end while they are shown: softly, and inside its outline.
const buttonsLook = [
  'relative flex justify-end pr-1',
  '@max-2xl:absolute @max-2xl:inset-y-0.5 @max-2xl:right-0.5 @max-2xl:items-center @max-2xl:pr-0.5 @max-2xl:pl-2',
  '[--cover:color-mix(in_srgb,var(--fill)_calc(var(--shown)*100%),transparent)]',
  '@max-2xl:bg-[linear-gradient(to_right,transparent,var(--cover)_0.5rem)]',
].join(' ');

// In a list so narrow that they would cover the whole name, only the menu's stays: the Inspector beside has the others.
const fileButtonsLook = `${buttonsLook} @max-2xs/beside:[&>button:not([aria-haspopup])]:hidden`;
