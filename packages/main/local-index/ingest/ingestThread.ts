import type { InventoryObjectRow } from '@corvane/bridge/local-index/inventory.ts';
import { answerQuestions } from '../../threads/answerQuestions.ts';
import { parseInventoryCsvRecord, readCsvLines } from '../formats/csvRecords.ts';
import { openParquet } from '../formats/parquetRecords.ts';
import { isReadField, rowReader } from '../formats/rowReader.ts';
import { ReportWriter } from '../report/reportWriter.ts';

// Reads one report in, and ends with it.

interface ReportPart {
  path: string;
  isParquet: boolean;
  /** Of a CSV report, whose lines do not name them. */
  fields: string[];
}

type Rows = (InventoryObjectRow | undefined)[];

let writer: ReportWriter | undefined;

/** How many rows are written between two pieces of news. */
const BATCH_SIZE = 5000;

/** What stands in a part of a report, in portions; nothing for a record that names no object. */
async function* rowsOf({ path, isParquet, fields }: ReportPart): AsyncGenerator<Rows> {
  if (isParquet) {
    const { names, records } = await openParquet(path, isReadField);
    const toRow = rowReader(names);
    for await (const group of records) yield group.map(toRow);
    return;
  }
  const toRow = rowReader(fields, { areKeysEncoded: true });
  for await (const lines of readCsvLines(path))
    yield lines.map((line) => {
      const cells = parseInventoryCsvRecord(line);
      return cells.length === fields.length ? toRow(cells) : undefined;
    });
}

export const ingestAnswers = {
  begin(reportPath: string): void {
    writer = new ReportWriter(reportPath);
  },

  /** Answers how many records and rows there were. The news is how many rows were written so far. */
  async add(part: ReportPart, tell: (rowCount: number) => void) {
    let recordCount = 0;
    let rowCount = 0;
    for await (const rows of rowsOf(part)) {
      recordCount += rows.length;
      for (const row of rows) {
        if (!row) continue;
        writer!.add(row);
        rowCount += 1;
        if (rowCount % BATCH_SIZE === 0) tell(rowCount);
      }
    }
    return { recordCount, rowCount };
  },

  finish: () => writer!.finish(),
};

answerQuestions(ingestAnswers);
