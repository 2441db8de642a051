/*
 * Lets two objects be chosen and loaded independently, has a worker compare their texts, and shows
 * line counts and panes. Each side's hook owns its address, text and error. The panel stores just
 * the latest comparison and derives from it whether one is running, done or failed. Loading or
 * editing either side makes that comparison lapse without a reset.
 */
import { FileDiff } from 'lucide-react';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { Badge, Button, InlineNotice, PageState } from '../../../ui/index.ts';
import { ResultArea } from '../ResultArea.tsx';
import { DiffPanes } from './DiffPanes.tsx';
import { diffInBackground } from './diffInBackground.ts';
import type { TextDiff } from './diffTexts.ts';
import { ObjectSide } from './ObjectSide.tsx';
import { useChosenObject } from './useChosenObject.ts';

/** A comparison of two texts, which counts while just these are loaded. */
interface Comparison {
  older: Blob;
  newer: Blob;
  diff?: TextDiff;
  error?: string;
}

/** Loads two objects as texts, and shows how they differ line by line. */
export function ObjectDiffPanel({
  bucketName = '',
  objectKey = '',
}: {
  bucketName?: string | undefined;
  objectKey?: string | undefined;
}) {
  // The initial address is read on the first render alone; later changes of the props don't move
  // this side.
  const left = useChosenObject({ bucketName, key: objectKey });
  const right = useChosenObject({ bucketName: '', key: '' });
  const [latest, setLatest] = useState<Comparison>();
  const [older, newer] = [left.object.text, right.object.text];
  // Blobs are compared by identity, so a text that is loaded again ends the old result even if its
  // content is the same.
  const comparison = latest?.older === older && latest?.newer === newer ? latest : undefined;
  const { diff, error } = comparison ?? {};
  // `compare` first stores the bare pair, and stores it again with `diff` or `error`; between the
  // two it is running.
  const isRunning = comparison !== undefined && !diff && !error;

  const compare = async () => {
    // An empty Blob is still truthy, so an empty object can be compared.
    if (!older || !newer) return;
    const started: Comparison = { older, newer };
    setLatest(started);
    const ended = await diffInBackground(started).then(
      (diff) => ({ ...started, diff }),
      (error) => ({ ...started, error: messageOf(error, "Couldn't compare the texts.") }),
    );
    // A late answer is dropped if another comparison has started since. If just a side has
    // changed, the answer is stored, but the check against the loaded Blobs keeps it from showing.
    setLatest((current) => (current === started ? ended : current));
  };
  return (
    <>
      <div className="grid gap-x-6 gap-y-4 md:grid-cols-2">
        <ObjectSide title="Left Object" {...left} />
        <ObjectSide title="Right Object" {...right} />
      </div>
      <div className="flex min-h-control flex-wrap items-center gap-2">
        <Button disabled={!older || !newer} loading={isRunning} onClick={compare}>
          Compare
        </Button>
        <div role="status" className="flex flex-1 flex-wrap items-center gap-2">
          {older && <Badge variant="secondary">Left loaded</Badge>}
          {newer && <Badge variant="secondary">Right loaded</Badge>}
          {diff && <Counts {...diff.stats} />}
        </div>
      </div>
      <ResultArea>
        {diff && <DiffPanes diff={diff} left={left.object} right={right.object} />}
        {error && <InlineNotice variant="danger">{error}</InlineNotice>}
        {isRunning && <PageState variant="loading" title="Comparing" className="flex-1" />}
        {!comparison && (
          <PageState
            variant="empty"
            icon={<FileDiff />}
            title={older && newer ? 'Ready to compare' : 'Load two objects to compare their content'}
            className="flex-1"
          />
        )}
      </ResultArea>
    </>
  );
}

/**
 * A changed line counts as one removed and one added: "a\nb" against "a\nc" gives +1 -1 ~1.
 */
function Counts({ added, removed, unchanged }: TextDiff['stats']) {
  return (
    <div className="ml-auto flex gap-3 tabular-nums">
      <span className={added ? 'text-success' : 'text-muted'}>+{formatCount(added)}</span>
      <span className={removed ? 'text-danger' : 'text-muted'}>-{formatCount(removed)}</span>
      <span className="text-muted">~{formatCount(unchanged)}</span>
    </div>
  );
}
