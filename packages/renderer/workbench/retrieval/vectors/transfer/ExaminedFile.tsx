/*
 * Presents what the examination of a chosen file has found and offers the next step. It holds no
 * state: the caller owns the file and acts through the two callbacks. A file is either empty,
 * faulty or whole, and that decides the notices, the wording and the buttons.
 */
import type { ImportFile } from '@corvane/bridge/workbench/vectors.ts';
import { formatCount, pluralizeCount } from '../../../../text/formatNumbers.ts';
import { formatObjectSize } from '../../../../text/formatObjectSize.ts';
import { lastPartOf } from '../../../../text/lastPartOf.ts';
import { Button, InlineNotice, ItemName } from '../../../../ui/index.ts';

interface Props {
  file: ImportFile;
  /** Missing where nothing may be imported. */
  onImport: (() => void) | undefined;
  /**
   * Serves as Cancel for a whole file and as Close for any other, so it must work in both cases.
   */
  onForget: () => void;
}

/** What was found in a file, and the way to import it when all of it is in order. */
export function ExaminedFile({ file, onImport, onForget }: Props) {
  // The faults may be fewer than faultCount, so the totals come from the count. With faultCount
  // 250 and 100 listed faults, the notice ends with "and 150 more."
  const { path, bytes, vectorCount, faultCount, faults } = file;
  // One wrong line blocks the whole file, even beside 500 vectors in order. The second test keeps
  // out an empty file, which has no faults either. Being whole is still not enough for the Import
  // button, which also needs onImport.
  const isWhole = faultCount === 0 && vectorCount > 0;
  return (
    <section
      aria-label="File to import"
      className="grid grid-cols-1 gap-3 rounded-md border border-line-strong p-4"
    >
      <div>
        <div className="font-medium">
          <ItemName name={lastPartOf(path)} />
        </div>
        <p className="text-muted text-xs tabular-nums">
          {pluralizeCount(vectorCount, 'vector')} · {formatObjectSize(bytes)}
        </p>
      </div>
      {vectorCount + faultCount === 0 && <InlineNotice variant="warning">The file is empty.</InlineNotice>}
      {faultCount > 0 && (
        <InlineNotice
          variant="danger"
          title={`${faultCount === 1 ? 'One line is' : `${formatCount(faultCount)} lines are`} wrong, so nothing is imported`}
        >
          <ul aria-label="Wrong lines" className="mt-1 grid gap-1">
            {faults.map(({ line, reason }) => (
              <li key={line}>
                <span className="font-medium tabular-nums">Line {formatCount(line)}:</span> {reason}
              </li>
            ))}
          </ul>
          {faultCount > faults.length && (
            <p className="mt-1">and {formatCount(faultCount - faults.length)} more.</p>
          )}
        </InlineNotice>
      )}
      {isWhole && (
        <p className="text-muted">
          All of them fit this index. Vectors with the same keys are replaced, all others stay.
        </p>
      )}
      <div className="flex gap-2">
        {isWhole && onImport && (
          <Button onClick={onImport}>Import {pluralizeCount(vectorCount, 'vector')}</Button>
        )}
        <Button variant="outline" onClick={onForget}>
          {isWhole ? 'Cancel' : 'Close'}
        </Button>
      </div>
    </section>
  );
}
