/*
 * Draws the path to the open folder as a row of buttons, and keeps it within the width it has.
 * `BucketPath` turns the path into parts and first draws them all; `useFoldedPath` then measures
 * them and has `foldPath` choose a range to fold. The parts of that range move into the menu of
 * `FoldedParts`, while those around it stay buttons. Both kinds hand their prefix to `onOpen`.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ChevronRight, Ellipsis, Folder } from 'lucide-react';
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import {
  BucketIcon,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  IconButton,
  ItemName,
  mergeClassNames,
} from '../../ui/index.ts';
import { foldPath, type PathPart, pathParts } from './pathParts.ts';

interface Props {
  bucketName: string;
  currentPath: string;
  /** Gets the prefix to open. */
  onOpen: (prefix: string) => void;
  /** Names the path where there are several. */
  label?: string;
}

/** The way to the shown folder. Where it does not fit, its middle folds into a menu. */
export function BucketPath({ bucketName, currentPath, onOpen, label = 'Bucket path' }: Props) {
  // The array must stay the same one while the path does: `useFoldedPath` measures again for each
  // new array and stores the result, so a fresh array in every render would never let it come to
  // rest.
  const parts = useMemo(() => pathParts(bucketName, currentPath), [bucketName, currentPath]);
  const [place, list, fold] = useFoldedPath(parts);
  // Without a fold the range is empty, as no index is both at least 0 and below 0, so every part
  // is drawn as a button.
  const { start, end } = fold ?? { start: 0, end: 0 };

  return (
    <nav ref={place} aria-label={label} className="min-w-0 flex-1">
      <ol ref={list} className="flex items-center">
        {parts.map((part, index) => {
          // `end` itself is not folded. With a range from 1 to 3, index 1 draws the menu, index 2
          // draws nothing, and index 3 is a button again.
          if (index >= start && index < end)
            return (
              index === start && (
                <li key="folded" className="flex shrink-0 items-center">
                  {index > 0 && <Divider />}
                  <FoldedParts
                    parts={parts.slice(start, end)}
                    onOpen={onOpen}
                    focusShown={() => list.current?.querySelector<HTMLElement>('[aria-current]')?.focus()}
                  />
                </li>
              )
            );
          // The last part may shrink only once there is a fold. Until then no part shrinks, so
          // that each is measured at its full width.
          const isLast = index === parts.length - 1;
          return (
            <li
              key={part.prefix}
              className={mergeClassNames('flex items-center', isLast && fold ? 'min-w-0' : 'shrink-0')}
            >
              {index > 0 && <Divider />}
              <button
                type="button"
                title={visibleName(part.name)}
                aria-label={part.name.trim() ? undefined : `Folder "${part.name}"`}
                aria-current={isLast ? 'location' : undefined}
                onClick={() => onOpen(part.prefix)}
                className={mergeClassNames(
                  'h-compact min-w-0 rounded-md px-1.5 -outline-offset-2 hover:bg-hover',
                  isLast ? 'font-medium' : 'max-w-48 text-muted hover:text-ink',
                )}
              >
                <ItemName name={part.name} />
              </button>
            </li>
          );
        })}
      </ol>
    </nav>
  );
}

function Divider() {
  return <ChevronRight aria-hidden className="size-3.5 shrink-0 text-muted" />;
}

interface FoldedProps {
  parts: PathPart[];
  onOpen: (prefix: string) => void;
  /** Gives the keyboard to the shown folder's part. */
  focusShown: () => void;
}

/**
 * Choosing an item can remove this very menu, since the new path may fit without it. `opener` is
 * then null, and the focus goes to the part marked with `aria-current` instead of being lost.
 */
function FoldedParts({ parts, onOpen, focusShown }: FoldedProps) {
  const opener = useRef<HTMLButtonElement>(null);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton
          ref={opener}
          label="Show the rest of the path"
          compact
          className="text-muted -outline-offset-2"
        >
          <Ellipsis aria-hidden />
        </IconButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent
        align="start"
        className="max-w-96"
        onCloseAutoFocus={() => {
          // The path that was chosen may need no menu.
          if (!opener.current) focusShown();
        }}
      >
        {parts.map(({ prefix, name }) => (
          <DropdownMenuItem key={prefix} onSelect={() => onOpen(prefix)}>
            {prefix ? <Folder aria-hidden /> : <BucketIcon aria-hidden />}
            <span className="min-w-0">
              <ItemName name={name} />
            </span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/** How wide the menu's button is with its divider. */
const menuWidth = 42;

/** Measures each new path once, before it is painted, and folds it to the width that there is. */
function useFoldedPath(parts: PathPart[]) {
  const place = useRef<HTMLElement>(null);
  const list = useRef<HTMLOListElement>(null);
  const [measured, setMeasured] = useState<{ parts: PathPart[]; widths: number[]; room: number }>();

  useLayoutEffect(() => {
    // Read once, while the list still holds every part: new parts do not match what was measured
    // before, so they are first drawn unfolded. After folding, the children would no longer
    // correspond to `parts`, which is why a resize reads only the room.
    const widths = Array.from(list.current!.children, (part) => (part as HTMLElement).offsetWidth);
    const measure = () => setMeasured({ parts, widths, room: place.current!.clientWidth });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(place.current!);
    // An observer holds the parts and widths of its own path. Left running, it would store those
    // of a former path at the next resize, and the fold would be gone.
    return () => observer.disconnect();
  }, [parts]);

  // Widths that belong to another path are not used, as their indexes would point at the wrong
  // parts.
  const fold = measured?.parts === parts ? foldPath(measured.widths, measured.room, menuWidth) : undefined;
  return [place, list, fold] as const;
}
