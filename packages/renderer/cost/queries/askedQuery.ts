/** A query that another screen brings along. */
export interface AskedQuery {
  draft: string | undefined;
  /** Where its tables are looked for, in place of the catalog that the user has set. */
  catalog?: string | undefined;
  /** It begins without a further click. Its costs are reviewed all the same. */
  runsAtOnce?: boolean;
}
