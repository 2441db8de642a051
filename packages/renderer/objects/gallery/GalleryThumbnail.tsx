/*
 * Draws the picture area of a gallery card from two inputs: the loader's state for the id, and the
 * load policy of the item. The cases are tried in a fixed order and the first that fits returns:
 * picture, spinner, button to load, failure with a retry, reason, bare icon. What has no picture
 * goes through Kind, which puts a text or a button under the icon of the file's kind. The buttons
 * only call onLoad, and the state that follows decides what is drawn next.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { fileKindForKey, fileKindIcons } from '../../text/fileKind.ts';
import { Button, Spinner } from '../../ui/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import type { ThumbnailLoader } from './thumbnailLoader.ts';
import { describeThumbnailFetchCost, thumbnailLoadPolicy } from './thumbnailPolicy.ts';
import { useThumbnailState } from './useThumbnails.ts';

interface Props {
  /** The thumbnail's. */
  id: string;
  item: ObjectListItem;
  loader: ThumbnailLoader;
  onLoad: () => void;
}

const pausedHint =
  'Automatic thumbnails paused: this folder view reached its 50 MB auto-load budget. Load this one, or use Load more thumbnails in the footer.';

/** A picture's thumbnail or how to get it, and for everything else what kind of thing it is. */
export function GalleryThumbnail({ id, item, loader, onLoad }: Props) {
  const state = useThumbnailState(loader, id);
  // A ready state says that the data came, not that the browser can decode it; that is learned
  // from the error event of the img. A broken picture then falls through the cases below to its
  // reason.
  const [isBroken, setBroken] = useState(false);
  const { displayName, storageClass } = item;
  const policy = thumbnailLoadPolicy(item);

  if (state.status === 'ready' && !isBroken)
    return (
      <img
        src={state.src}
        alt=""
        loading="lazy"
        decoding="async"
        draggable={false}
        onError={() => setBroken(true)}
        className="size-full object-cover"
      />
    );
  if (state.status === 'loading' || state.status === 'queued')
    return (
      <Later before={<Kind item={item} />}>
        <span role="status" aria-label={`Loading thumbnail for ${displayName}`} className="text-muted">
          <Spinner />
        </span>
      </Later>
    );
  // The policy depends on the item alone and stays 'click' after a load. Without the test for
  // idle, a failed load would show this button again instead of its retry.
  if (policy === 'click' && state.status === 'idle') {
    const { label, title } = describeThumbnailFetchCost(item);
    return (
      <Kind item={item}>
        <LoadButton hint={title} onClick={onLoad}>
          {label}
        </LoadButton>
      </Kind>
    );
  }
  if (state.status === 'deferred')
    return (
      <Kind item={item}>
        <LoadButton hint={pausedHint} onClick={onLoad}>
          Click to load
        </LoadButton>
      </Kind>
    );
  if (state.status === 'error')
    return (
      <Kind item={item} title={state.message}>
        Thumbnail failed
        <LoadButton
          label={`Retry thumbnail for ${displayName}`}
          hint={`Retry. Last attempt failed: ${state.message}`}
          onClick={onLoad}
        >
          Retry
        </LoadButton>
      </Kind>
    );
  const reason = isBroken ? "Couldn't decode this image" : state.status === 'unavailable' && state.reason;
  if (reason)
    return (
      <Kind item={item} title={reason}>
        {reason}
      </Kind>
    );
  // Asks the policy again as if the object had no storage class. If only that changes the answer
  // from 'none', the class is what stands in the way: a picture in GLACIER gets the hint, a text
  // file just its icon.
  const isArchived =
    policy === 'none' && thumbnailLoadPolicy({ ...item, storageClass: undefined }) !== 'none';
  return (
    <Kind
      item={item}
      title={isArchived ? `Archived in ${storageClass}: restore it to see a thumbnail` : undefined}
    />
  );
}

/** Most thumbnails need no spinner, and those of cards that are only passed by would make scrolling slow. */
function Later({ before, children }: { before: ReactNode; children: ReactNode }) {
  const [isDue, setDue] = useState(false);
  useEffect(() => {
    // The third argument is handed to setDue, so this calls setDue(true) after 200 ms. A card
    // unmounted sooner clears its timer and never draws the spinner.
    const timer = setTimeout(setDue, 200, true);
    return () => clearTimeout(timer);
  }, []);
  return isDue ? children : before;
}

interface KindProps {
  item: ObjectListItem;
  title?: string | undefined;
  children?: ReactNode;
}

function Kind({ item: { key, isFolder }, title, children }: KindProps) {
  const Icon = fileKindIcons[fileKindForKey(key, isFolder)];
  return (
    <div
      title={title}
      className="flex size-full flex-col items-center justify-center gap-1.5 px-2 text-center text-2xs text-muted"
    >
      <Icon
        aria-hidden
        className={isFolder ? 'size-12 fill-accent/15 stroke-1 text-accent' : 'size-8 stroke-1'}
      />
      {children}
    </div>
  );
}

interface LoadButtonProps {
  /**
   * The accessible name, for a button whose visible text doesn't tell which object it is for.
   */
  label?: string;
  hint: string;
  onClick: () => void;
  children: string;
}

function LoadButton({ label, hint, onClick, children }: LoadButtonProps) {
  return (
    <Button
      variant="outline"
      size="sm"
      aria-label={label}
      data-hint={hint}
      onClick={({ currentTarget }) => {
        // The button goes, and the keyboard stays with its card.
        currentTarget.closest<HTMLElement>('[data-row-index]')?.focus({ preventScroll: true });
        // Comes after the focus has moved, since it can lead to the removal of this button.
        onClick();
      }}
      className="relative h-auto min-h-6 max-w-full shrink whitespace-normal px-2 py-0.5 text-balance text-2xs text-ink"
    >
      {children}
    </Button>
  );
}
