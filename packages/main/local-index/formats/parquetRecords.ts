import { asyncBufferFromFile, parquetMetadataAsync, parquetRead } from 'hyparquet';
import { compressors } from 'hyparquet-compressors';

interface ParquetRecords {
  names: string[];
  /** The values of each record, in the order of the names. */
  records: AsyncIterable<unknown[][]>;
}

/** The records of a Parquet file, with the columns that are wanted, one row group after another. */
export async function openParquet(
  path: string,
  isWanted: (column: string) => boolean,
): Promise<ParquetRecords> {
  const file = await asyncBufferFromFile(path);
  const metadata = await parquetMetadataAsync(file);
  const [root, ...columns] = metadata.schema;
  const names = columns.slice(0, root?.num_children).flatMap(({ name }) => (isWanted(name) ? name : []));
  const readGroups = async function* () {
    let rowStart = 0;
    for (const { num_rows } of metadata.row_groups) {
      const rowEnd = rowStart + Number(num_rows);
      let rows: unknown[][] = [];
      await parquetRead({
        file,
        metadata,
        compressors,
        columns: names,
        rowStart,
        rowEnd,
        onComplete: (group) => {
          rows = group;
        },
      });
      yield rows;
      rowStart = rowEnd;
    }
  };
  return { names, records: readGroups() };
}
