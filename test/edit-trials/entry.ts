/** What has become of one local file in the hands of its user, and of its object. Texts go by their ids. */
export type Entry = { path: string } & (
  | { sees: string }
  /** A state of the object that they agree to overwrite: its ETag, or "deleted". */
  | { agrees: string }
  /** Noted before, as the program may be killed at that moment: what was there is not needed any more. */
  | { writes: string }
  | { wrote: string }
  /** One text, or all that was in the file so far. Noted before, too. */
  | { gaveUp: string | true }
  /** A text that they have not lost after all. */
  | { keeps: string }
);
