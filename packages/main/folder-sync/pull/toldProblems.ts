/** What was wrong with the last pull of each profile, as its user was told. */
export class ToldProblems {
  readonly #told = new Map<string, string>();

  /** Whether anything is wrong that was not so, or not so much so, the last time. */
  isNew(profileId: string, problems: readonly string[]): boolean {
    const text = problems.join('\n');
    const isNew = text !== '' && text !== this.#told.get(profileId);
    if (text) this.#told.set(profileId, text);
    else this.#told.delete(profileId);
    return isNew;
  }
}
