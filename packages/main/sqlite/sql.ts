import type { DatabaseSync, SQLInputValue, StatementSync } from 'node:sqlite';

type Text = TemplateStringsArray;

/**
 * Statements as tagged templates, whose values are bound. Each is prepared once. The tags that Node.js has keep the file
 * open after its closing.
 */
export class Sql {
  readonly #connection: DatabaseSync;
  readonly #statements = new Map<Text, StatementSync>();

  constructor(connection: DatabaseSync) {
    this.#connection = connection;
  }

  run(text: Text, ...values: SQLInputValue[]) {
    return this.#prepare(text).run(...values);
  }

  get<Row>(text: Text, ...values: SQLInputValue[]): Row | undefined {
    return this.#prepare(text).get(...values) as Row | undefined;
  }

  all<Row extends object>(text: Text, ...values: SQLInputValue[]): Row[] {
    // Ordinary records, as everybody expects them.
    return Array.from(this.each<Row>(text, ...values), (row) => ({ ...row }));
  }

  /** For many rows, which nobody keeps. */
  each<Row>(text: Text, ...values: SQLInputValue[]): Iterable<Row> {
    return this.#prepare(text).iterate(...values) as Iterable<Row>;
  }

  #prepare(text: Text): StatementSync {
    const known = this.#statements.get(text);
    if (known) return known;
    const statement = this.#connection.prepare(text.join('?'));
    this.#statements.set(text, statement);
    return statement;
  }
}
