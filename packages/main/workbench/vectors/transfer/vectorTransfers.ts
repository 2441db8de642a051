/*
 * Lets the user choose files, and runs the reading, importing and exporting of vectors as work
 * that the base class keeps track of. A file is examined in full before its first vector is
 * written, so a bad line stops an import while the index is still untouched. Choosing a file and
 * importing it are separate requests; they share a record of the files found in order, which
 * spares the import a second examination as long as the file has not changed.
 */
import { stat } from 'node:fs/promises';
import { type ImportFile, type IndexAddress, vectorRequests } from '@corvane/bridge/workbench/vectors.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import { type BackgroundOwner, type RunningWork, SignInRuns } from '../../../connections/index.ts';
import { codedError } from '../../../errors/codedError.ts';
import { isFilled, requireInput } from '../../../requests/inputs.ts';
import { readIndexShape } from '../readIndexes.ts';
import { type AskVectors, importVectors, type Transfer } from './importVectors.ts';
import { examineFile } from './vectorFile.ts';

export interface VectorTransferServices {
  /**
   * Taken from the constructor of the base class, so the two types cannot drift apart.
   */
  identity: ConstructorParameters<typeof SignInRuns>[0];
  dialogs: Pick<Shell['dialogs'], 'showOpenDialog' | 'showSaveDialog'>;
  getMainWindow: () => ShellWindow | null;
}

interface VectorRun {
  /** As in "exports of vectors"; missing where nothing is lost when it ends. */
  phrase?: string;
}

interface Asked {
  index: IndexAddress;
  /**
   * Lends a client to the function it is given; the transfers hold none themselves.
   */
  ask: AskVectors;
  onProgress: (vectors: number) => void;
}

const filters = [{ name: 'JSON lines', extensions: ['jsonl', 'ndjson', 'json'] }];

/** Brings the vectors of whole files into indexes, and those of whole indexes into files. */
export class VectorTransfers extends SignInRuns<VectorRun> implements BackgroundOwner {
  readonly name = 'vector transfers';
  readonly requests = {
    zavuVectorsChooseImportFile: vectorRequests.zavuVectorsChooseImportFile,
    zavuVectorsImport: vectorRequests.zavuVectorsImport,
    zavuVectorsExport: vectorRequests.zavuVectorsExport,
  };
  readonly #services: VectorTransferServices;
  /** How the files were when they were found to be in order, by path and index. */
  readonly #examined = new Map<string, string>();

  constructor(services: VectorTransferServices) {
    super(services.identity);
    this.#services = services;
  }

  /**
   * Gives `null` when the dialog is cancelled. The run begins after the dialog, so an open dialog
   * does not count as work, and it has no phrase, because ending an examination loses nothing.
   */
  async chooseFile({ index, ask, onProgress }: Asked): Promise<ImportFile | null> {
    const chosen = await this.#services.dialogs.showOpenDialog({
      parent: this.#services.getMainWindow(),
      title: 'Choose vectors to import',
      select: 'file',
      filters,
    });
    if (chosen.canceled) return null;
    const [path] = chosen.paths as [string];
    return await this.begin({}, async (signal) => {
      const shape = await ask((client) => readIndexShape(client, index));
      return await this.#examine(path, { index, shape, signal, onProgress });
    });
  }

  /**
   * The path comes from the caller and not from a dialog, so it may name a file that was not
   * examined for this index, or has changed since.
   */
  async import(path: string, { index, ask, onProgress }: Asked): Promise<number> {
    requireInput(isFilled(path), 'A file is required');
    return await this.begin({ phrase: 'imports of vectors' }, async (signal) => {
      const shape = await ask((client) => readIndexShape(client, index));
      // A file without a record gives `undefined`, which equals no state, so it is examined as a
      // changed one is.
      if (this.#examined.get(placeOf(path, index)) !== (await stateOf(path))) {
        // The progress of this examination is dropped, so that the caller hears of imported
        // vectors only.
        const { faults } = await this.#examine(path, { index, shape, signal, onProgress() {} });
        const [fault] = faults;
        // Thrown before `importVectors` is called, which makes "Nothing was imported" true. Of
        // several faults just the first is told.
        if (fault)
          throw codedError('InvalidFile', `Line ${fault.line}: ${fault.reason} Nothing was imported.`);
      }
      return await importVectors(path, { ask, index, shape, signal, onProgress });
    });
  }

  async export({ index, ask, onProgress }: Asked) {
    const chosen = await this.#services.dialogs.showSaveDialog({
      parent: this.#services.getMainWindow(),
      title: 'Export vectors',
      defaultPath: `${index.indexName}.jsonl`,
      filters,
    });
    if (chosen.canceled) return null;
    const { path } = chosen;
    // It brings the client along, which the start of the program does not need.
    const { exportVectors } = await import('./exportVectors.ts');
    const outcome = await this.begin({ phrase: 'exports of vectors' }, (signal) =>
      exportVectors(path, { ask, index, signal, onProgress }),
    );
    return { path, ...outcome };
  }

  describeWork(): RunningWork[] {
    const outcome = 'An import that is ended has brought some of its vectors. Begin it again to bring all.';
    // A run without a phrase gives an empty list, which `flatMap` drops, so the examination of a
    // chosen file is not shown as running work.
    return this.runs.flatMap(({ phrase }) => (phrase ? { phrase, rank: 8, outcome, ifLeft: outcome } : []));
  }

  async #examine(path: string, { index, shape, ...reading }: Omit<Transfer, 'ask'>): Promise<ImportFile> {
    // Taken before the file is read: if it changes meanwhile, the recorded state is the old one,
    // and the import examines the file again.
    const state = await stateOf(path);
    const found = await examineFile(path, shape, reading);
    if (found.faultCount === 0) this.#examined.set(placeOf(path, index), state);
    return { path, bytes: (await stat(path)).size, ...found };
  }
}

/**
 * The index belongs to the key because a file is checked against the shape of one index and may
 * not fit another. As JSON, different parts cannot run together into the same text.
 */
const placeOf = (path: string, { region, bucketName, indexName }: IndexAddress) =>
  JSON.stringify([path, region, bucketName, indexName]);

/** Another text once the file has another content. */
async function stateOf(path: string): Promise<string> {
  // Size and times show a file that was written to; the inode also shows one that was replaced by
  // another.
  const { size, mtimeMs, ctimeMs, ino } = await stat(path);
  return [size, mtimeMs, ctimeMs, ino].join(' ');
}
