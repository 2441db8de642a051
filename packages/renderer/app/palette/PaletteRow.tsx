/*
 * Draws one result as an option of the list: its icon, title, breadcrumb and hint. It holds no
 * state; the list passes in the highlight, the id and the handlers, and the title is shortened by
 * a helper that keeps the end of a path readable.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { ComponentProps } from 'react';
import { paletteIcon } from './paletteIcon.ts';
import type { PaletteItem } from './paletteItem.ts';

/** A row of the palette. The focus stays in the search field, which says which row is highlighted. */
export function PaletteRow({
  item,
  isHighlighted,
  ...rest
}: { item: PaletteItem; isHighlighted: boolean } & ComponentProps<'button'>) {
  const { id, title, breadcrumb, hint } = item;
  const Icon = paletteIcon(item);
  // `rest` is spread last, so what the list passes wins over the defaults here.
  return (
    <button
      type="button"
      role="option"
      tabIndex={-1}
      data-command-id={id}
      aria-selected={isHighlighted}
      className="flex h-10 w-full cursor-default items-center gap-3 rounded-md px-2 text-left aria-selected:bg-selected"
      {...rest}
    >
      <Icon aria-hidden className="size-4 shrink-0 text-muted" />
      <span className="min-w-0 flex-1">
        <Title text={visibleName(title)} />
        {breadcrumb && (
          <span aria-hidden className="-mt-0.5 block truncate text-2xs text-muted">
            {breadcrumb}
          </span>
        )}
      </span>{' '}
      {hint && <span className="max-w-[40%] shrink-0 truncate text-muted text-xs">{visibleName(hint)}</span>}
    </button>
  );
}

/** Where a long key has no room, its folders give way before its name. */
function Title({ text }: { text: string }) {
  // The search starts before the last character, so that a closing slash stays with its folder's
  // name. "2026/lisbon/1.jpg" splits at 12 into "2026/lisbon/" and "1.jpg", and "a/b/" at 2 into
  // "a/" and "b/".
  const name = text.lastIndexOf('/', text.length - 2) + 1;
  if (name === 0) return <span className="block truncate">{text}</span>;
  // Screen readers get the whole text once, and the two visible halves are hidden from them.
  return (
    <>
      <span className="sr-only">{text}</span>
      <span aria-hidden className="flex whitespace-pre">
        <span className="truncate">{text.slice(0, name)}</span>
        <span className="max-w-4/5 shrink-0 truncate">{text.slice(name)}</span>
      </span>
    </>
  );
}
