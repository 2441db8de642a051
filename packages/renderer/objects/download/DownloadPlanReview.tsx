/*
 * Shows a finished download plan: its totals, the first of its names, and the choice between one
 * archive and loose files. It holds no state, so the choice goes up through a callback and comes
 * back as a prop. The names are those the files will get in the download, not their keys in the
 * bucket.
 */
import type { DownloadPlan } from '@corvane/bridge/transfers/multiDownload.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { FileArchive, FolderDown } from 'lucide-react';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { ItemName, RadioGroup, RadioGroupOption } from '../../ui/index.ts';
import { HiddenItems } from '../../window/index.ts';

/**
 * These values have to match those of the two radio options below, as the group's value is cast to
 * this type without a check.
 */
export type DownloadOutput = 'zip' | 'folder';

interface Props {
  /**
   * The `archivePath` of each sample entry serves as its React key, so it has to be unique within
   * the sample.
   */
  plan: DownloadPlan;
  /** How many items are selected as well, but hidden by the filter. */
  hiddenCount: number;
  /**
   * Owned by the parent: a click changes the marked option only once the new value comes back
   * here.
   */
  output: DownloadOutput;
  onOutputChange: (output: DownloadOutput) => void;
}

/** What is to be downloaded, by the names that it gets, and as what. */
export function DownloadPlanReview({ plan, hiddenCount, output, onOutputChange }: Props) {
  const { objectCount, totalBytes, sample } = plan;
  // The plan carries its full count but may list only some of the objects. With 25 objects and a
  // sample of 20 the list ends in "+5 more"; at 0 that line is left out.
  const others = objectCount - sample.length;
  return (
    <>
      <dl className="grid grid-cols-2 gap-3">
        <Figure label="Objects" value={formatCount(objectCount)} />
        <Figure label="Source bytes" value={formatObjectSize(totalBytes)} />
      </dl>
      <HiddenItems count={hiddenCount} />
      <div className="min-h-24 flex-1 overflow-y-auto rounded-md border border-line bg-canvas px-3 py-2 font-mono text-code">
        <ul aria-label="Manifest">
          {sample.map(({ archivePath }) => (
            <li key={archivePath} title={visibleName(archivePath)} className="py-0.5">
              <ItemName name={archivePath} />
            </li>
          ))}
        </ul>
        {others > 0 && <p className="py-0.5 text-muted">+{formatCount(others)} more</p>}
      </div>
      <fieldset>
        <legend className="mb-1.5 font-medium">Save as</legend>
        <RadioGroup
          value={output}
          onValueChange={(value) => onOutputChange(value as DownloadOutput)}
          className="sm:grid-cols-2"
        >
          <RadioGroupOption
            card
            icon={<FileArchive />}
            value="zip"
            title="One ZIP archive"
            description="Written only after every object is verified. Needs free space for the objects and the ZIP."
          />
          <RadioGroupOption
            card
            icon={<FolderDown />}
            value="folder"
            title="Files in a folder"
            description="Objects land in a new folder as they finish. Needs free space for the objects only."
          />
        </RadioGroup>
      </fieldset>
    </>
  );
}

/**
 * One term with its value. The `div` around the pair is allowed inside a `dl` and makes each pair
 * one cell of the grid.
 */
function Figure({ label, value }: { label: string; value: string }) {
  return (
    <div className="flex items-baseline justify-between gap-3 rounded-md border border-line px-3 py-1.5">
      <dt className="text-muted">{label}</dt>
      <dd className="font-semibold text-base tabular-nums">{value}</dd>
    </div>
  );
}
