/*
 * Draws one cell of the gallery: a thumbnail with checkbox and buttons over it, then the name and
 * a line of details. `useItemGestures` supplies the handlers, the menu's state and whether the
 * card was used, which decides if the controls are mounted. Whether mounted controls can be seen
 * is left to the CSS variable `--shown`. The card registers its element with `inSight` under the
 * thumbnail's id, and the thumbnail's `onLoad` goes back to `inSight` under the same id.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { memo, useCallback } from 'react';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { ItemName, SelectBox } from '../../ui/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { ItemButtons } from '../rows/ItemButtons.tsx';
import type { ItemActions } from '../rows/itemActions.ts';
import { useItemGestures } from '../rows/useItemGestures.ts';
import { GalleryThumbnail } from './GalleryThumbnail.tsx';
import { thumbnailKey } from './thumbnailKey.ts';
import type { ThumbnailLoader } from './thumbnailLoader.ts';
import type { ThumbnailsInSight } from './useThumbnailsInSight.ts';

interface Props {
  item: ObjectListItem;
  /** The card's place in the whole list. */
  index: number;
  bucketName: string;
  loader: ThumbnailLoader;
  inSight: ThumbnailsInSight;
  /**
   * Has to keep its identity between renders, as do `item`, `loader` and `inSight`: `memo`
   * compares by reference, so a fresh object with equal content draws the card again.
   */
  actions: ItemActions;
  /** Checked. */
  isSelected: boolean;
  /** Shown in the Inspector. */
  isInspected: boolean;
  isDownloadPending?: boolean;
  isDeletePending: boolean;
}

/**
 * Shared by the cards, since building a formatter costs far more than using it. `undefined` picks
 * the user's default locale.
 */
const shortDate = new Intl.DateTimeFormat(undefined, { dateStyle: 'short' });

/** One object or folder of the gallery. It is drawn again only when a property or its own thumbnail changes. */
export const GalleryCard = memo(function GalleryCard({
  item,
  index,
  bucketName,
  loader,
  inSight,
  actions,
  isSelected,
  isInspected,
  isDownloadPending = false,
  isDeletePending,
}: Props) {
  const { key, displayName, isFolder, size, lastModified } = item;
  const { gestures, menu, setMenu, wasUsed } = useItemGestures(item, actions);
  // Controls that nobody sees yet would make scrolling slow.
  const isInUse = wasUsed || isDownloadPending || isDeletePending;
  // Also the React key of `GalleryThumbnail`, so a changed id mounts a new thumbnail instead of
  // keeping the state of the old one.
  const id = thumbnailKey(bucketName, item);
  // React calls a ref again whenever it is a different function. Without `useCallback` each render
  // would register the card anew; now only a change of `inSight`, `id` or `item` does.
  const watch = useCallback((card: Element | null) => inSight.observe(card!, id, item), [inSight, id, item]);
  // A missing date leaves an empty entry, which `filter(Boolean)` drops before the join: a folder
  // without one reads just "Folder", with no dot after it.
  const details = [
    isFolder ? 'Folder' : formatObjectSize(size),
    lastModified && shortDate.format(lastModified),
  ];

  return (
    // biome-ignore lint/a11y: the cell of a grid; the card in it has the keyboard's focus
    <td role="gridcell" aria-selected={isSelected} className="min-w-0 text-left">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms */}
      <div
        ref={watch}
        role="group"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys walk from card to card, and open it
        tabIndex={0}
        data-row-index={index}
        data-selected={isSelected || undefined}
        data-menu={menu ? '' : undefined}
        aria-label={`Open ${isFolder ? 'folder' : 'object'} ${displayName}`}
        aria-current={isInspected || undefined}
        {...gestures}
        className={look}
      >
        <div className="relative aspect-4/3">
          <div className="grid size-full place-items-center overflow-hidden rounded-md bg-canvas">
            <GalleryThumbnail
              key={id}
              id={id}
              item={item}
              loader={loader}
              onLoad={() => inSight.load(id, item)}
            />
          </div>
          {(isInUse || isSelected) && (
            <span className="absolute top-0 left-0 opacity-(--shown) has-checked:opacity-100">
              <SelectBox
                label={`Select ${displayName}`}
                isSelected={isSelected}
                onToggle={(range) => actions.onToggleSelect(key, { range })}
              />
            </span>
          )}
          {isInUse && (
            <div data-slot="item-buttons" className={buttonsLook}>
              <ItemButtons
                item={item}
                // A card has room for the usual ones only.
                actions={{ ...actions, fileTools: [] }}
                showsIcons
                isDownloadPending={isDownloadPending}
                isDeletePending={isDeletePending}
                menu={menu}
                onMenuChange={setMenu}
              />
            </div>
          )}
        </div>
        <div title={visibleName(key)} className="px-1 pt-1.5">
          <div className={isFolder ? 'font-medium' : undefined}>
            <ItemName name={displayName} />
          </div>
          <p className="truncate text-muted text-xs tabular-nums">{details.filter(Boolean).join(' · ')}</p>
        </div>
      </div>
    </td>
  );
});

/**
 * `--shown` is 1 while the card is hovered, while it or something in it has visible focus, and
 * while its menu is open; otherwise it is 0. Checkbox and buttons inherit it, so they appear
 * together. A checked box overrides it with `has-checked` and stays in sight.
 */
const look = [
  'rounded-lg p-1.5 -outline-offset-2 hover:bg-hover data-selected:bg-selected',
  'aria-[current]:shadow-[inset_0_0_0_2px_var(--color-accent)]',
  '[--shown:0] hover:[--shown:1] focus-visible:[--shown:1] has-focus-visible:[--shown:1] data-menu:[--shown:1]',
].join(' ');

/**
 * Multiplies the fill by `--shown`: at 0 the mix holds 0% of the colour and is transparent, at 1
 * it holds 100% and covers the image behind the buttons.
 */
const buttonsLook = [
  'absolute right-1 bottom-1 flex rounded-md [--fill:var(--color-floating)]',
  'bg-[color-mix(in_srgb,var(--fill)_calc(var(--shown)*100%),transparent)]',
].join(' ');
