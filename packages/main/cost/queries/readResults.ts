import type { Athena } from '@aws-sdk/client-athena';
import type { ResultColumn, ResultRow } from '@corvane/bridge/cost/athena.ts';

interface ResultPage {
  queryExecutionId: string;
  nextToken?: string | undefined;
  maxResults?: number | undefined;
}

/** Reads one page of what a query has found. */
export async function readResults(
  athena: Athena,
  { queryExecutionId, nextToken, maxResults = 1000 }: ResultPage,
) {
  const { ResultSet, NextToken } = await athena.getQueryResults({
    QueryExecutionId: queryExecutionId,
    NextToken: nextToken || undefined,
    MaxResults: maxResults,
  });
  const columns = (ResultSet?.ResultSetMetadata?.ColumnInfo ?? []).map(
    ({ Name: name = '', Type: type = '', Label: label }): ResultColumn => ({
      name,
      type,
      label: label || name,
    }),
  );
  const rows = (ResultSet?.Rows ?? []).map(
    ({ Data = [] }): ResultRow => Data.map(({ VarCharValue }) => VarCharValue ?? null),
  );
  if (!nextToken && isHeader(rows[0], columns)) rows.shift();
  return { columns, rows, nextToken: NextToken };
}

/** Athena puts the names of the columns first, but not where it answers SHOW, DESCRIBE and the like. */
function isHeader(row: ResultRow | undefined, columns: readonly ResultColumn[]): boolean {
  return (
    row !== undefined &&
    row.length === columns.length &&
    columns.every(({ name, label }, index) => row[index] === name || row[index] === label)
  );
}
