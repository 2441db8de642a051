/*
 * Checks the Athena statements for time travel and for table properties, together with the parser
 * that feeds the latter. Accepted input is compared with the exact SQL, as quoting differs between
 * the two: double quotes in the query, backticks in the ALTER TABLE. Refused input is listed in
 * tables of cases, matched by a part of the error's message.
 */
import { expect, test } from 'vitest';
import { buildSetTablePropertiesSql, buildTimeTravelQuery, parseTableProperties } from './tableStatements.ts';

const catalog = 's3tablescatalog/web-shop';

test('asks for a table as it was, in its table bucket', () => {
  expect(buildTimeTravelQuery('sales', 'order_lines', 'version', '0', catalog)).toBe(
    'SELECT *\nFROM "s3tablescatalog/web-shop"."sales"."order_lines" FOR VERSION AS OF 0\nLIMIT 100;',
  );
  // Takes the second line of the statement, its FROM clause, which holds the moment.
  const at = (time: string) => buildTimeTravelQuery('sales', 'orders', 'timestamp', time).split('\n')[1];
  expect(at('2026-12-25T10:30:00Z')).toBe(
    `FROM "sales"."orders" FOR TIMESTAMP AS OF TIMESTAMP '2026-12-25 10:30:00 UTC'`,
  );
  // Milliseconds stay unless they are .000, which the case above drops.
  expect(at('2026-12-25T10:30:00.120Z')).toContain("'2026-12-25 10:30:00.120 UTC'");
});

// An empty catalog is allowed, so the cases with one fail for the reason they name and not for the
// catalog.
test.each([
  ['sales', 'order-lines', 'version', '1', '', 'must be valid Athena identifiers'],
  ['sales', 'orders', 'version', '1', 'other/web-shop', 'must be valid Athena identifiers'],
  ['sales', 'orders', 'version', '-1', '', 'non-negative integer'],
  ['sales', 'orders', 'version', '1.5', '', 'non-negative integer'],
  ['sales', 'orders', 'timestamp', '', '', 'Choose a valid timestamp'],
] as const)('refuses "%s"."%s" at the %s %s of "%s"', (database, table, mode, value, of, reason) => {
  expect(() => buildTimeTravelQuery(database, table, mode, value, of)).toThrow(reason);
});

test('sets the properties that were written, whatever is in them', () => {
  // The first "=" ends the key, so the value of write.size is '1=2'. The apostrophe is kept as
  // written here and doubled when the SQL is built.
  const properties = parseTableProperties("# Sizes\n\nwrite.size = 1=2\r\nowner=July's team");
  expect(buildSetTablePropertiesSql(catalog, 'sales', 'orders', properties)).toBe(
    "ALTER TABLE `sales`.`orders`\nSET TBLPROPERTIES ('write.size'='1=2', 'owner'='July''s team');",
  );
  expect(() => buildSetTablePropertiesSql(catalog, 'sales`', 'orders', properties)).toThrow('Namespace');
});

test.each([
  ['# a note\n=value', 'Property line 2 must use key=value'],
  ['a=1\n\nname', 'Property line 3 must use key=value'],
  ["a'b=1", 'Property key on line 1 contains unsupported characters'],
  ['a=1\na=2', 'Duplicate property: a'],
  [`a=${'x'.repeat(4097)}`, 'Property value on line 1 is too long'],
  ['# nothing', 'Add at least one table property'],
])('refuses the properties "%s"', (text, reason) => {
  expect(() => parseTableProperties(text)).toThrow(reason);
});
