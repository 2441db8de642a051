/*
 * Offers import and export for one index and shows how far a running transfer is. An import takes
 * two steps: choosing a file has it examined and keeps the result, and only the card of that kept
 * file can start the import. Export is a single step. Each action goes through useSettingChange,
 * whose problem and pending state decide what is shown below the buttons.
 */
import type { ImportFile, IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { FileDown, FileUp } from 'lucide-react';
import { useSettingChange } from '../../../../bucket-settings/index.ts';
import { useKeptEdits } from '../../../../hooks/useKeptEdits.ts';
import { formatCount, pluralizeCount } from '../../../../text/formatNumbers.ts';
import { formatObjectSize } from '../../../../text/formatObjectSize.ts';
import { Button, InlineNotice, Progress } from '../../../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../../useReadOnlyProfileGuard.ts';
import { ExaminedFile } from './ExaminedFile.tsx';
import {
  useChooseImportFile,
  useExportVectors,
  useImportVectors,
  useRunningTransfer,
} from './useVectorTransfers.ts';

/** Brings vectors from files into an index, and all that it has into a file. */
export function VectorTransfer({ index }: { index: IndexAddress }) {
  const isReadOnly = useReadOnlyProfileGuard();
  // Region and index name together form the key, so a file examined for one index is not offered
  // for its namesake in another Region.
  const subject = { bucketName: index.bucketName, key: `${index.region} ${index.indexName}` };
  const [file, keepFile] = useKeptEdits<ImportFile>('vector import', subject);
  // Looked up by the address of the index, whereas the pending flags below come from this
  // component's own hooks.
  const running = useRunningTransfer(index);
  const [chooseFile, importFile, exportVectors] = [
    useChooseImportFile(),
    useImportVectors(),
    useExportVectors(),
  ];
  const choosing = useSettingChange(
    async () => {
      const chosen = await chooseFile(index);
      // When the answer brings no file, the one kept before stays on offer.
      if (chosen.file) keepFile(chosen.file);
      return undefined;
    },
    { title: 'The file could not be looked through', permission: 's3vectors:GetIndex' },
  );
  const importing = useSettingChange(
    async (file: ImportFile) => {
      // The kept file is dropped only after the import has succeeded. If importFile throws, the
      // next line is not reached and the same file can be tried again. The message takes its count
      // from the answer, not from the earlier examination.
      const { vectorCount } = await importFile({ index, file });
      keepFile(undefined);
      return { title: 'Imported', message: `${pluralizeCount(vectorCount, 'vector')} in ${index.indexName}` };
    },
    { title: 'The import has failed', permission: 's3vectors:PutVectors', tellsDeclined: false },
  );
  const exporting = useSettingChange(
    async () => {
      const { file } = await exportVectors(index);
      // Without a file in the answer there is nothing to report as exported.
      if (!file) return undefined;
      const count = pluralizeCount(file.vectorCount, 'vector');
      return { title: 'Exported', message: `${count}, ${formatObjectSize(file.bytes)}: ${file.path}` };
    },
    { title: 'The export has failed', permission: 's3vectors:ListVectors', tellsDeclined: false },
  );
  // Only one problem is shown: the first in this order, even if a later action has failed too.
  const problem = choosing.problem || importing.problem || exporting.problem;
  // Any one of these blocks both buttons and hides the file card and the problem, so a second
  // transfer cannot be started from here meanwhile.
  const isBusy = running !== undefined || importing.isPending || exporting.isPending || choosing.isPending;
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap gap-2">
        <Button variant="outline" disabled={isReadOnly || isBusy} onClick={() => choosing.run()}>
          <FileUp aria-hidden />
          Choose a file to import…
        </Button>
        <Button variant="outline" disabled={isBusy} onClick={() => exporting.run()}>
          <FileDown aria-hidden />
          Export all vectors…
        </Button>
      </div>
      {running && <TransferProgress {...running} />}
      {problem && !isBusy && <InlineNotice variant="danger">{problem}</InlineNotice>}
      {file && !isBusy && (
        <ExaminedFile
          file={file}
          onImport={isReadOnly ? undefined : () => importing.run(file)}
          onForget={() => keepFile(undefined)}
        />
      )}
    </div>
  );
}

/**
 * The keys must match the run values that useRunningTransfer returns; a new kind of run needs its
 * phrase here.
 */
const phrases = {
  look: (count: string) => `Looking through the file: ${count} are in order`,
  import: (count: string) => `Imported ${count}`,
  export: (count: string) => `Exported ${count}`,
};

/**
 * Import starts its count with the number of vectors in the file, look and export with 0. A total
 * of 0 therefore means that no end is known: the bar is left out, which also avoids a division by
 * zero. With 250 done of 1000 the bar stands at 25.
 */
function TransferProgress({ run, done, total }: NonNullable<ReturnType<typeof useRunningTransfer>>) {
  return (
    <div className="grid gap-2">
      {total > 0 && <Progress aria-label="Vectors imported" value={(100 * done) / total} />}
      <p role="status" className="tabular-nums">
        {phrases[run](pluralizeCount(done, 'vector'))}
        {total > 0 && ` of ${formatCount(total)}`}
      </p>
    </div>
  );
}
