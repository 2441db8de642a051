import { type KeyboardEvent, type MouseEvent, memo, type Ref, useState } from 'react';
import type { ObjectListItem } from '../listing/listItem.ts';
import { fileKindForKey, fileKindIcons } from './fileKind.ts';
import { formatObjectSize } from './formatObjectSize.ts';
import { ItemButtons, type OpenItemMenu } from './ItemButtons.tsx';
import { ItemName } from './ItemName.tsx';
import type { ItemActions } from './itemActions.ts';
import { columnClasses } from './ObjectTable.tsx';
import { SelectBox } from './SelectBox.tsx';

export interface ObjectRowProps extends ItemActions {
  item: ObjectListItem;
  /** The row's place in the whole list. */
  rowIndex: number;
  /** Its place among the rows that appear together, one after the other. */
  motionIndex?: number;
  disableMotion?: boolean;
  rowRef?: Ref<HTMLTableRowElement> | undefined;
  /** Checked. */
  isSelected?: boolean;
  /** Shown in the Inspector. */
  isInspected?: boolean;
  isDownloadPending?: boolean;
  isDeletePending?: boolean;
}

const dateAndTime = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

/** One object or folder of the table. It is drawn again only when a property changes. */
export const ObjectRow = memo(function ObjectRow({
  item,
  rowIndex,
  motionIndex = 0,
  disableMotion = false,
  rowRef,
  isSelected = false,
  isInspected = false,
  isDownloadPending = false,
  isDeletePending = false,
  ...actions
}: ObjectRowProps) {
  const { key, displayName, isFolder, size, lastModified } = item;
  const [menu, setMenu] = useState<OpenItemMenu>();
  const [wasPointedAt, setPointedAt] = useState(false);
  const Icon = fileKindIcons[fileKindForKey(key, isFolder)];

  const open = () => (isFolder ? actions.onFolderClick(key) : actions.onFileClick(key));
  const openWithPointer = (event: MouseEvent) => {
    if (isOwn(event) && !(event.target as Element).closest('button, input')) open();
  };
  const beginToUse = () => {
    setPointedAt(true);
    if (isFolder) actions.onFolderIntent?.(key);
  };
  const openWithKeys = (event: KeyboardEvent) => {
    // What comes from a control in the row is that control's own.
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    open();
  };
  const openMenuHere = (event: MouseEvent) => {
    event.preventDefault();
    if (!isOwn(event)) return;
    const { left, top } = event.currentTarget.lastElementChild!.firstElementChild!.getBoundingClientRect();
    setMenu({ id: event.timeStamp, place: { left: event.clientX - left, top: event.clientY - top } });
  };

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
      onClick={openWithPointer}
      onKeyDown={openWithKeys}
      onPointerEnter={beginToUse}
      onFocus={beginToUse}
      onContextMenu={isFolder ? undefined : openMenuHere}
      className={disableMotion ? look : `${look} animate-fade-in`}
      style={disableMotion ? undefined : { animationDelay: `${Math.min(motionIndex, 20) * 8}ms` }}
    >
      <td className={columnClasses.select}>
        <SelectBox
          label={`Select ${displayName}`}
          isSelected={isSelected}
          onToggle={(range) => actions.onToggleSelect(key, { range })}
        />
      </td>
      <td className={columnClasses.icon}>
        <Icon aria-hidden className={isFolder ? 'size-4 fill-accent/20 text-accent' : 'size-4 text-muted'} />
      </td>
      <td title={key} className={isFolder ? `${columnClasses.name} font-medium` : columnClasses.name}>
        <ItemName name={displayName} />
      </td>
      <td className={`${columnClasses.size} text-muted`}>{isFolder ? '—' : formatObjectSize(size)}</td>
      <td className={`${columnClasses.lastModified} text-muted`}>
        {lastModified ? dateAndTime.format(lastModified) : '—'}
      </td>
      <td className={columnClasses.actions} aria-label={`Actions for ${displayName}`}>
        <div className={buttonsLook}>
          <ItemButtons
            item={item}
            actions={actions}
            showsIcons={wasPointedAt}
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

// "[&:hover]" also holds where the system does not tell that there is a mouse, as in some virtual machines.
const look = [
  'relative flex h-8 items-center rounded-md bg-(--fill) -outline-offset-2 *:shrink-0',
  '[--fill:var(--color-surface)] data-selected:[--fill:var(--color-selected)]',
  '[&:hover:not([data-selected],[aria-current])]:[--fill:var(--color-hover)]',
  // Selected rows that follow each other are one block.
  '[[data-selected]+&]:data-selected:rounded-t-none data-selected:has-[+[data-selected]]:rounded-b-none',
  'aria-[current]:[--fill:color-mix(in_srgb,var(--color-accent)_7%,var(--color-selected))]',
  'aria-[current]:shadow-[inset_3px_0_var(--color-accent)] aria-[current]:[--color-muted:var(--color-ink)]',
  '[--shown:0] [&:hover]:[--shown:1] focus-visible:[--shown:1] has-focus-visible:[--shown:1] data-menu:[--shown:1]',
].join(' ');

// Without a column of their own, the buttons cover the row's end while they are shown.
const buttonsLook = [
  'relative flex justify-end pr-1',
  '@max-xl:absolute @max-xl:inset-y-0 @max-xl:right-0 @max-xl:items-center',
  '@max-xl:bg-[color-mix(in_srgb,var(--fill)_calc(var(--shown)*100%),transparent)]',
].join(' ');

/** The menu counts as inside the row, though it is drawn elsewhere. */
function isOwn({ target, currentTarget }: MouseEvent): boolean {
  return currentTarget.contains(target as Element);
}
