/** What was wrong the last time with what is done again and again, as the user was told. */
export class ToldProblems {
  readonly #told = new Map<string, string>();

  /** Whether anything is wrong that was not so, or not so much so, the last time. */
  isNew(name: string, problems: readonly string[]): boolean {
    const text = problems.join('\n');
    const isNew = text !== '' && text !== this.#told.get(name);
    if (text) this.#told.set(name, text);
    else this.#told.delete(name);
    return isNew;
  }
}
