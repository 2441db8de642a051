import { useStateIn } from './useStateIn.ts';

interface Cursor {
  /** None for the first page. */
  token: string | undefined;
  /** The tokens of the pages before this one. */
  earlier: readonly (string | undefined)[];
}

const firstPage: Cursor = { token: undefined, earlier: [] };

/** Which page of a folder the paged list shows. */
export function usePagedCursor(place: string) {
  const [{ token, earlier }, setCursor] = useStateIn(place, firstPage);
  return {
    token,
    pageNumber: earlier.length + 1,
    goTo: (next: string) => setCursor({ token: next, earlier: [...earlier, token] }),
    /** Shows that page in place of this one. */
    skipTo: (next: string) => setCursor({ token: next, earlier }),
    goBack: () => setCursor({ token: earlier.at(-1), earlier: earlier.slice(0, -1) }),
    reset: () => setCursor(firstPage),
  };
}
