import type { ImportFile, IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { countRun, useChange, useRunCount } from '../../../../requests/index.ts';
import { readsOf } from '../useVectors.ts';

type Run = 'look' | 'import' | 'export';

const nameOf = ({ region, bucketName, indexName }: IndexAddress, run: Run) =>
  `vectors ${run} ${region} ${bucketName}/${indexName}`;

/** What runs for an index, and how far it is. */
export function useRunningTransfer(index: IndexAddress) {
  const [look, imported, exported] = [
    useRunCount(nameOf(index, 'look')),
    useRunCount(nameOf(index, 'import')),
    useRunCount(nameOf(index, 'export')),
  ];
  if (look) return { run: 'look' as const, ...look };
  if (imported) return { run: 'import' as const, ...imported };
  return exported && { run: 'export' as const, ...exported };
}

/** Lets the user choose a file, and answers whether the index would take it. */
export function useChooseImportFile() {
  return useChange({
    request: (index: IndexAddress) =>
      countRun(nameOf(index, 'look'), 0, (runId) => api.zavuVectorsChooseImportFile({ ...index, runId })),
  });
}

/** Puts the vectors of a file into an index, once the user has accepted what that costs. */
export function useImportVectors() {
  return useChange({
    request: ({ index, file: { path, vectorCount } }: { index: IndexAddress; file: ImportFile }) =>
      countRun(nameOf(index, 'import'), vectorCount, (runId) =>
        api.zavuVectorsImport({ ...index, path, runId, confirm: true }),
      ),
    name: 'Import',
    review: ({ index, file: { vectorCount, bytes } }) => ({
      operation: 's3-vector-import',
      region: index.region,
      resource: `${index.bucketName}/${index.indexName}`,
      usage: { objectCount: vectorCount, bytes },
    }),
    touches: ({ index }) => readsOf(index),
  });
}

/** Writes the vectors of an index into a file, once the user has accepted what that costs. */
export function useExportVectors() {
  return useChange({
    request: (index: IndexAddress) =>
      countRun(nameOf(index, 'export'), 0, (runId) => api.zavuVectorsExport({ ...index, runId })),
    name: 'Export',
    review: ({ region, bucketName, indexName }) => ({
      operation: 's3-vector-export',
      region,
      resource: `${bucketName}/${indexName}`,
    }),
  });
}
