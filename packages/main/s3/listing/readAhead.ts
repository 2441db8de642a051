import type { ListObjectsRequest, ObjectListing } from '@corvane/bridge/objects/browsing.ts';

type List = (request: ListObjectsRequest) => Promise<ObjectListing>;

/** Who reads a whole folder asks for its next page within so many milliseconds. */
const pause = 500;

/**
 * Lists pages, and reads one ahead for whoever asks for the third in a row without a pause: the way to the window
 * then takes no time. Who scrolls on by and by, or turns a page, causes no requests but his own.
 */
export function readAhead(list: List): List {
  /** The page behind the last one, which may be on its way already. */
  let next: { place: string; since: number; row: number; page?: Promise<ObjectListing> } | undefined;

  return async (request) => {
    const isNext = next?.place === placeOf(request) && performance.now() - next.since < pause;
    const { row, page } = isNext && next ? next : { row: 1 };
    next = undefined;
    const ahead = await page;
    const reply = ahead?.success ? ahead : await list(request);
    if (reply.success && reply.nextContinuationToken) {
      const following = { ...request, continuationToken: reply.nextContinuationToken };
      next = {
        place: placeOf(following),
        since: performance.now(),
        row: row + 1,
        ...(row > 2 && { page: list(following) }),
      };
    }
    return reply;
  };
}

function placeOf({ bucketName, prefix, continuationToken, maxKeys }: ListObjectsRequest): string {
  return JSON.stringify([bucketName, prefix, continuationToken, maxKeys]);
}
