/*
 * Shows both versions of a file in conflict in a dialog. With a comparison there is a diff by
 * rows; without one, each side shows its own text or says why it has none. Notes below tell when
 * the diff has been cut to its row limit or the preview to its size limit.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { DIFF_RENDER_ROW_LIMIT, SideBySideDiff } from '../../history/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import type { ShownConflict } from './compareConflict.ts';
import { describeConflict } from './conflictSides.ts';
import { FileDialog } from './FileDialog.tsx';

interface Props {
  shown: ShownConflict;
  profile: FolderSyncProfile;
  open: boolean;
  onClose: () => void;
}

/** The file of the folder beside the one in S3. */
export function ConflictComparison({ shown, profile, open, onClose }: Props) {
  const { conflict, preview, comparison } = shown;
  const { localText, remoteText, localBinary, remoteBinary, truncated } = preview;
  // The number of rows in the whole diff, which can be higher than what is shown. At exactly the
  // limit no note appears, as nothing is left out.
  const count = comparison?.split.count ?? 0;
  return (
    <FileDialog
      open={open}
      onClose={onClose}
      title="Conflict comparison"
      relPath={conflict.relPath}
      className="max-w-5xl"
    >
      <div className="grid grid-cols-2 gap-x-4">
        <SideTitle title="Local" detail="The file in the folder" />
        <SideTitle title="S3" detail={describeConflict(conflict, profile)} />
      </div>
      {comparison ? (
        <>
          {comparison.stats.added + comparison.stats.removed === 0 && (
            <p className="text-muted">{describeEqual(preview)}</p>
          )}
          <div className="overflow-hidden rounded-lg border border-line bg-surface">
            <SideBySideDiff rows={comparison.split.rows} />
          </div>
          {count > DIFF_RENDER_ROW_LIMIT && (
            <p className="text-muted text-xs">
              Showing the first {formatCount(DIFF_RENDER_ROW_LIMIT)} of {formatCount(count)} rows.
            </p>
          )}
        </>
      ) : (
        <div className="grid min-h-0 flex-1 grid-cols-2 gap-x-4">
          <Side name="Local" text={localText} isBinary={localBinary} none="(missing or empty)" />
          <Side name="S3" text={remoteText} isBinary={remoteBinary} none="(deleted, missing, or empty)" />
        </div>
      )}
      {truncated && <p className="text-muted text-xs">Preview limited to the first 64 KiB.</p>}
    </FileDialog>
  );
}

function SideTitle({ title, detail }: { title: string; detail: string }) {
  return (
    <div>
      <h3 className="font-medium">{title}</h3>
      <p className="text-muted text-xs">{detail}</p>
    </div>
  );
}

interface SideProps {
  name: string;
  text: string | undefined;
  isBinary: boolean;
  /** What is said in place of a text. */
  none: string;
}

/**
 * One side where no diff could be made. Being binary is checked first, so such a file is never
 * described as missing. An empty text and an absent one get the same words, which is why `none`
 * names both possibilities.
 */
function Side({ name, text, isBinary, none }: SideProps) {
  const look = 'min-h-24 min-w-0 rounded-lg border border-line bg-surface px-3 py-2';
  if (isBinary || !text)
    return (
      <p className={`${look} text-muted`}>{isBinary ? 'Binary file — content preview unavailable.' : none}</p>
    );
  return (
    <section aria-label={name} className={`${look} overflow-y-auto`}>
      <pre className="wrap-anywhere select-text whitespace-pre-wrap font-mono text-code">
        {visibleText(text)}
      </pre>
    </section>
  );
}

/**
 * Called only when the diff has no added and no removed line. If the texts still differ, as
 * "a\r\n" and "a\n" do, only the line ends can be the cause. If they are equal but cut off, the
 * difference must lie beyond the preview.
 */
function describeEqual({ localText, remoteText, truncated }: ShownConflict['preview']): string {
  if (localText !== remoteText) return 'The sides differ only in how their lines end.';
  return truncated ? 'What differs comes later in the file.' : 'Both sides have the same text.';
}
