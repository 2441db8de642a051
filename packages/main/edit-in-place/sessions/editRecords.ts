import type { EditSession, FileContent } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { Shell } from '@corvane/shell';
import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';
import type { PreserveSet } from '../../s3/preserveSet.ts';

/** A session as it is stored. */
export interface EditRecord extends EditSession {
  /** The origin of a compatible server's endpoint, or "aws". */
  endpoint: string;
  /** What the object had when it was seen last, for a save that finds none. */
  preserve?: PreserveSet;
  /** The object is stored compressed, and the local file is not. */
  isUnpacked?: boolean;
  /** A save of the local file that may lack its end, as the disk was full: it is not sent. */
  cutOff?: FileContent;
  /** The ETag of the object that the last save has replaced. */
  replacedEtag?: string;
  /** In milliseconds: since then only its folder is left, with files that could not be deleted or are the user's own. */
  endedAt?: number;
}

/** The sessions' records. When they cannot be read or written, the sessions go on without. */
export class EditRecords {
  readonly #shell: Pick<Shell, 'records'>;
  #records: RecordFile<EditRecord> | undefined;

  constructor(shell: Pick<Shell, 'records'>) {
    this.#shell = shell;
  }

  list(): EditRecord[] {
    return this.#try((records) => records.list()) ?? [];
  }

  save(record: EditRecord): void {
    this.#try((records) => records.save([record]));
  }

  remove(id: string): void {
    this.#try((records) => records.remove([id]));
  }

  #try<Result>(use: (records: RecordFile<EditRecord>) => Result): Result | undefined {
    try {
      this.#records ??= this.#shell.records<EditRecord>('edit-in-place');
      return use(this.#records);
    } catch (error) {
      console.warn('[editInPlace] The sessions could not be read or persisted:', error);
      return undefined;
    }
  }
}
