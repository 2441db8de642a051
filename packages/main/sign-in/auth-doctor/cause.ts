/** What stands behind a failure, and the one step that helps. Both are for the user. */
export interface Cause {
  summary: string;
  fix: string;
}

/** Finds a cause by what a failure says, with its code before it; the first that matches holds. */
export type KnownCauses<Place> = readonly (readonly [
  pattern: RegExp,
  explain: (place: Place, match: RegExpExecArray) => Cause,
])[];

export function findCause<Place>(causes: KnownCauses<Place>, words: string, place: Place): Cause | undefined {
  for (const [pattern, explain] of causes) {
    const match = pattern.exec(words);
    if (match) return explain(place, match);
  }
  return undefined;
}

/** The dialog in which certificates and proxies are set. */
export const networkDialog = '“TLS & proxy settings”';
