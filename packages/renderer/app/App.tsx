/*
 * Lays out the window: a top bar with the version, and below it the buckets. The listing's state
 * decides what the lower part shows. Disconnected, failed and empty listings each fill the whole
 * width with a notice, while loading and listed ones get the bucket list with a sheet beside it.
 * The selection lives above both, so the list can set it and the sheet can show it.
 */
import { CircleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import logo from '../logo.svg';
import { BucketIcon } from './BucketIcon.tsx';
import { BucketList } from './BucketList.tsx';
import type { AppApi } from './listing.ts';
import { Notice } from './Notice.tsx';
import { RefreshButton } from './RefreshButton.tsx';
import { text } from './text.ts';
import { useListing } from './useListing.ts';

/** The whole window. */
export function App({ api }: { api: AppApi }) {
  return (
    <div className="grid h-dvh grid-rows-[auto_minmax(0,1fr)]">
      <TopBar api={api} />
      <Buckets api={api} />
    </div>
  );
}

function TopBar({ api }: { api: AppApi }) {
  const [version, setVersion] = useState<string>();
  useEffect(() => {
    // A version that cannot be read is no reason to disturb the user: the rejection is dropped and
    // the bar simply shows none.
    api.getAppVersion().then(setVersion, () => undefined);
  }, [api]);
  return (
    <header className="flex h-10 items-center gap-2 px-4">
      <img src={logo} alt="" className="size-4.5" />
      <span className="font-semibold">{text.name}</span>
      {version && <span className="ml-auto text-muted text-xs">{text.version(version)}</span>}
    </header>
  );
}

function Buckets({ api }: { api: AppApi }) {
  const { listing, busy, refresh } = useListing(api);
  // Holds a name, not a position, so a refresh that adds or reorders buckets does not move the
  // selection. It must stay above the early returns, as hooks have to run on every render.
  const [selected, setSelected] = useState<string>();

  if (listing.state === 'disconnected') {
    return (
      <Sheet alone>
        <Notice icon={<img src={logo} alt="" />} title={text.disconnected.title}>
          <p>{text.disconnected.body}</p>
          <code className="mt-3 inline-block select-all rounded-md border border-line bg-canvas px-3 py-1.5 text-ink">
            {text.disconnected.command}
          </code>
        </Notice>
      </Sheet>
    );
  }
  if (listing.state === 'failed') {
    return (
      <Sheet alone>
        <Notice icon={<CircleAlert />} tone="danger" title={text.failed.title}>
          <p className="wrap-anywhere select-text">{listing.reason}</p>
          <RefreshButton label={text.tryAgain} busy={busy} onClick={refresh} />
        </Notice>
      </Sheet>
    );
  }
  // Only a finished listing can be called empty; while it is loading, the code goes on to the list
  // and its placeholder.
  if (listing.state === 'listed' && listing.buckets.length === 0) {
    return (
      <Sheet alone>
        <Notice icon={<BucketIcon />} title={text.empty.title}>
          <p>{text.empty.body}</p>
          <RefreshButton label={text.refresh} busy={busy} onClick={refresh} />
        </Notice>
      </Sheet>
    );
  }
  // The name is looked up in the current listing, so a bucket that is gone after a refresh shows
  // the unselected notice. The selection itself is not cleared: should the name come back, it is
  // open again.
  const open = listing.state === 'listed' ? listing.buckets.find((name) => name === selected) : undefined;
  return (
    <div
      className={`grid min-h-0 grid-cols-[clamp(15rem,22vw,19rem)_minmax(0,1fr)] ${listing.state === 'loading' ? 'animate-appear-late' : ''}`}
    >
      <BucketList
        listing={listing}
        busy={busy}
        selected={selected}
        onSelect={setSelected}
        onRefresh={refresh}
      />
      <Sheet>
        {listing.state === 'listed' && (
          <Notice icon={<BucketIcon />} title={open ?? text.unselected.title}>
            <p>{open ? text.selected : text.unselected.body}</p>
          </Notice>
        )}
      </Sheet>
    </div>
  );
}

/** The raised area for the window's content; alone, it takes the whole width. */
function Sheet({ alone = false, children }: { alone?: boolean; children: ReactNode }) {
  // Beside the list the sheet needs no margin on the left; alone, it gets one to match the right
  // side.
  return (
    <main
      className={`mr-2 mb-2 grid min-h-0 overflow-auto rounded-lg border border-line bg-surface shadow-sheet ${alone ? 'ml-2' : ''}`}
    >
      {children}
    </main>
  );
}
