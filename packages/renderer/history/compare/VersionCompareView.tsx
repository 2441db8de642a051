/*
 * Shows two versions of one object side by side: a bar with the way back and both version names,
 * then the metadata and a section for the texts. The metadata are drawn right away, whereas the
 * texts are read when the user asks for it. `TextSection` holds the state of that reading through
 * `useTextComparison` and passes it to `TextContent`, which picks a notice, the request preview,
 * an error with a retry, or the finished diff. Focus is moved along, because the elements that had
 * it disappear between these steps.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ArrowLeft } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { VersionRow } from '../../bucket-settings/index.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { Button, DialogBody, InlineNotice, NoticeButton, useCopyText } from '../../ui/index.ts';
import { chooseVersionCompareMode, type MetadataOnly } from './chooseVersionCompareMode.ts';
import type { TextComparison } from './compareTexts.ts';
import { type DiffLayout, DiffView } from './DiffView.tsx';
import { MetadataComparison } from './MetadataComparison.tsx';
import { RequestPreview } from './RequestPreview.tsx';
import { useTextComparison } from './useTextComparison.ts';

interface Props {
  bucketName: string;
  objectKey: string;
  /** The older version. */
  left: VersionRow;
  right: VersionRow;
  onBack: () => void;
}

/** How two versions of an object differ: a bar, and below it what scrolls. */
export function VersionCompareView({ onBack, ...versions }: Props) {
  // Both ids form the key of `TextSection`. Another pair of versions therefore mounts it afresh,
  // and a diff or an error of the former pair cannot stay on screen.
  const ids = [versions.left.versionId, versions.right.versionId];
  return (
    <>
      <div className="flex shrink-0 items-center justify-between gap-4 border-line border-b px-5 py-2">
        <Button variant="ghost" size="sm" className="-ml-2.5" onClick={onBack}>
          <ArrowLeft aria-hidden />
          Back to versions
        </Button>
        <div className="flex min-w-0 flex-wrap justify-end gap-x-2 text-muted">
          <VersionName version={versions.left} />→
          <VersionName version={versions.right} />
        </div>
      </div>
      <DialogBody ref={takeFocus} tabIndex={-1} className="flex flex-col gap-4 outline-none">
        <MetadataComparison {...versions} />
        <TextSection key={ids.join(' ')} {...versions} />
      </DialogBody>
    </>
  );
}

/** What had the keyboard is hidden by then. */
const takeFocus = (element: HTMLElement | null) => element?.focus();

/** A version's time and id, in sight while the texts are read. */
function VersionName({ version: { versionId, lastModified } }: { version: VersionRow }) {
  // The title carries the whole id, as the text beside the time may be cut.
  return (
    <span title={visibleName(versionId)} className="whitespace-nowrap tabular-nums">
      {lastModified && `${formatExactTime(lastModified)} `}
      <span className="font-mono text-code">{shortVersionId(versionId)}</span>
    </span>
  );
}

/** Enough to tell versions apart. */
function shortVersionId(id: string): string {
  // Twelve characters are kept: an id of 12 is shown whole, one of 13 loses its last character to
  // the ellipsis.
  return visibleName(id.length > 12 ? `${id.slice(0, 12)}…` : id);
}

function TextSection(props: Omit<Props, 'onBack'>) {
  const { bucketName, objectKey: key, left, right } = props;
  const { state, compare } = useTextComparison(
    { bucketName, key, versionId: left.versionId },
    { bucketName, key, versionId: right.versionId },
  );
  const section = useRef<HTMLElement>(null);
  // True for `ready`, `error` and `fallback`. A retry passes through `loading`, which makes it
  // false again, so the effect below runs once more for the new answer.
  const isAnswered = state.status !== 'idle' && state.status !== 'loading';
  // The button that had the keyboard is gone by then.
  useEffect(() => {
    // The section stays mounted whatever it contains, so it can take the focus. Without this,
    // keyboard users would start over from the top of the document.
    if (isAnswered) section.current?.focus();
  }, [isAnswered]);
  return (
    <section ref={section} aria-label="Text comparison" tabIndex={-1} className="grid gap-4 outline-none">
      <TextContent {...props} state={state} compare={compare} />
    </section>
  );
}

interface ContentProps extends Omit<Props, 'bucketName' | 'onBack'>, ReturnType<typeof useTextComparison> {}

function TextContent({ objectKey: key, left, right, state, compare }: ContentProps) {
  if (state.status === 'ready') return <Comparison {...state} />;
  if (state.status === 'error')
    return (
      <InlineNotice variant="danger" title="Couldn't compare the versions">
        {state.message}
        <NoticeButton onClick={compare}>Retry</NoticeButton>
      </InlineNotice>
    );

  // What the reads found out outranks the guess made from key, class and size. While nothing is
  // answered, in `idle` and `loading`, that guess decides.
  const decision = state.status === 'fallback' ? state.notice : chooseVersionCompareMode(key, left, right);
  // Three outcomes follow: a text shows the preview alone, an archived version shows the notice
  // and the preview, and anything else shows the notice alone.
  const isMetadataOnly = decision.mode === 'metadata';
  return (
    <>
      {isMetadataOnly && <MetadataNotice {...decision} />}
      {/* S3 lists a restored version as archived, too, so it can always be tried. */}
      {(!isMetadataOnly || decision.restoreRequired) && (
        <RequestPreview versions={[left, right]} isLoading={state.status === 'loading'} onCompare={compare} />
      )}
    </>
  );
}

function MetadataNotice({ reason, restoreRequired }: MetadataOnly) {
  return (
    <InlineNotice title={restoreRequired ? 'Restore this version first' : 'Metadata comparison only'}>
      {reason}
    </InlineNotice>
  );
}

function Comparison({ comparison }: { comparison: TextComparison }) {
  // Kept here and not in the comparison, so switching the layout draws anew without reading or
  // comparing again.
  const [layout, setLayout] = useState<DiffLayout>('split');
  const copyText = useCopyText();
  const { added, removed } = comparison.stats;
  // Copies the unified text whichever layout is shown; that text is complete even where the drawn
  // rows stop at their limit.
  const copy = () =>
    copyText(comparison.unified, {
      copied: { title: 'Unified diff copied', message: `${added} added, ${removed} removed.` },
      failed: { title: 'Copy failed', message: "Couldn't copy the diff to the clipboard." },
    });
  return <DiffView comparison={comparison} layout={layout} onLayoutChange={setLayout} onCopy={copy} />;
}
