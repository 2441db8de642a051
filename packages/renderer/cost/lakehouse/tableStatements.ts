import { quoteAthenaIdentifier } from '../queries/quoteAthenaIdentifier.ts';

const isIdentifier = (name: string) => /^[A-Za-z_][A-Za-z0-9_]*$/.test(name);
/** Athena calls a table bucket so. */
const isTableBucketCatalog = (catalog: string) => /^s3tablescatalog\/[a-z0-9-]+$/.test(catalog);

/** The catalog by which Athena finds the tables of a table bucket. */
export const catalogOfTableBucket = (name: string) => `s3tablescatalog/${name}`;

/** Asks what a table held at an earlier time, or in the snapshot of a number. */
export function buildTimeTravelQuery(
  database: string,
  table: string,
  mode: 'version' | 'timestamp',
  value: string,
  catalog = '',
): string {
  const isNamed =
    isIdentifier(database) &&
    isIdentifier(table) &&
    (catalog === '' || isIdentifier(catalog) || isTableBucketCatalog(catalog));
  if (!isNamed) throw new Error('Catalog, database, and table must be valid Athena identifiers');
  const address = [catalog, database, table].filter(Boolean).map(quoteAthenaIdentifier).join('.');
  return `SELECT *\nFROM ${address} FOR ${momentOf(mode, value)}\nLIMIT 100;`;
}

function momentOf(mode: 'version' | 'timestamp', value: string): string {
  if (mode === 'version') {
    if (!/^\d+$/.test(value)) throw new Error('Snapshot ID must be a non-negative integer');
    return `VERSION AS OF ${value}`;
  }
  const time = new Date(value);
  if (Number.isNaN(time.getTime())) throw new Error('Choose a valid timestamp');
  const text = time
    .toISOString()
    .replace('T', ' ')
    .replace(/(\.000)?Z$/, ' UTC');
  return `TIMESTAMP AS OF TIMESTAMP '${text}'`;
}

/** Reads properties as they are written, one a line: its key, "=" and its value. Lines with "#" are notes. */
export function parseTableProperties(text: string): Map<string, string> {
  const properties = new Map<string, string>();
  for (const [index, written] of text.split(/\r?\n/).entries()) {
    const line = written.trim();
    if (!line || line.startsWith('#')) continue;
    const end = line.indexOf('=');
    if (end < 1) throw new Error(`Property line ${index + 1} must use key=value`);
    const key = line.slice(0, end).trim();
    const value = line.slice(end + 1).trim();
    if (!/^[A-Za-z0-9_.-]+$/.test(key))
      throw new Error(`Property key on line ${index + 1} contains unsupported characters`);
    if (properties.has(key)) throw new Error(`Duplicate property: ${key}`);
    if (value.length > 4096) throw new Error(`Property value on line ${index + 1} is too long`);
    properties.set(key, value);
  }
  if (properties.size === 0) throw new Error('Add at least one table property');
  return properties;
}

/**
 * Sets properties of a table. Athena takes no catalog and no double quotes here: the catalog must be that of the query itself,
 * and names stand in backticks.
 */
export function buildSetTablePropertiesSql(
  catalog: string,
  namespace: string,
  table: string,
  properties: ReadonlyMap<string, string>,
): string {
  if (!isIdentifier(catalog) && !isTableBucketCatalog(catalog))
    throw new Error('Catalog must be a valid Athena identifier');
  if (!isIdentifier(namespace)) throw new Error('Namespace must be a valid Athena identifier');
  if (!isIdentifier(table)) throw new Error('Table must be a valid Athena identifier');
  if (properties.size === 0) throw new Error('Add at least one table property');
  const text = (value: string) => `'${value.replaceAll("'", "''")}'`;
  const pairs = [...properties].map(([key, value]) => `${text(key)}=${text(value)}`);
  return `ALTER TABLE \`${namespace}\`.\`${table}\`\nSET TBLPROPERTIES (${pairs.join(', ')});`;
}
