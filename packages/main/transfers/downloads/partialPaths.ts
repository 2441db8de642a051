export const PARTIAL_SUFFIX = '.mirelo-part';

/** Where a file grows until all of it is there. */
export function partialPathFor(finalPath: string): string {
  return `${finalPath}${PARTIAL_SUFFIX}`;
}

/** The files beside a destination. Only earlier versions kept the state of a download there. */
export function downloadPartialPaths(destination: string): { partialPath: string; metadataPath: string } {
  const partialPath = partialPathFor(destination);
  return { partialPath, metadataPath: `${partialPath}.json` };
}
