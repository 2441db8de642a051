/** The end of the last change that was asked for, by what it changes. */
const ends = new Map<string, Promise<unknown>>();

/**
 * Makes one change of a setting after the other. S3 takes a setting only whole: a change that reads before the one under way
 * has written would undo it. Have the client first: whoever signs in meanwhile is somebody else.
 */
export async function inTurn<Result>(
  setting: string,
  { bucketName, key }: { bucketName: string; key?: string },
  change: () => Promise<Result>,
): Promise<Result> {
  const name = JSON.stringify([setting, bucketName, key]);
  const turn = Promise.resolve(ends.get(name)).then(change);
  const end = turn.catch(() => {});
  ends.set(name, end);
  try {
    return await turn;
  } finally {
    if (ends.get(name) === end) ends.delete(name);
  }
}
