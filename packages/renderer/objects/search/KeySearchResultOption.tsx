import type { KeySearchHit } from '@corvane/bridge/objects/browsing.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useEffect, useRef } from 'react';
import { fileKindForKey, fileKindIcons } from '../../text/fileKind.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { ItemName } from '../../ui/index.ts';
import { folderOf } from '../../window/index.ts';

interface Props {
  id: string;
  result: KeySearchHit;
  isHighlighted: boolean;
  onHighlight: () => void;
  onChoose: () => void;
}

/** An object or folder that the search found, with the folder that it lies in. */
export function KeySearchResultOption({ id, result, isHighlighted, onHighlight, onChoose }: Props) {
  const { key, size, isFolder } = result;
  const Icon = fileKindIcons[fileKindForKey(key, isFolder)];
  const parent = folderOf(key.slice(0, -1));
  const name = key.slice(parent.length);
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isHighlighted) row.current!.scrollIntoView({ block: 'nearest' });
  }, [isHighlighted]);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the field has the focus and handles the keys
    // biome-ignore lint/a11y/useFocusableInteractive: see above
    <div
      ref={row}
      id={id}
      role="option"
      aria-selected={isHighlighted}
      title={visibleName(key)}
      // Entering does not count: the list may have moved under a resting pointer.
      onPointerMove={isHighlighted ? undefined : onHighlight}
      onPointerDown={(event) => event.preventDefault()}
      onClick={onChoose}
      className="flex min-h-10 items-center gap-2 rounded-md px-2 py-1 aria-selected:bg-hover"
    >
      <Icon
        aria-hidden
        className={isFolder ? 'size-4 shrink-0 fill-accent/20 text-accent' : 'size-4 shrink-0 text-muted'}
      />
      <span className="min-w-0 flex-1">
        <ItemName name={isFolder && name !== '/' ? name.slice(0, -1) : name} />
        {parent && (
          <span className="block truncate whitespace-pre text-2xs text-muted">{visibleName(parent)}</span>
        )}
      </span>
      {!isFolder && (
        <span className="shrink-0 text-2xs text-muted tabular-nums">{formatObjectSize(size)}</span>
      )}
    </div>
  );
}
