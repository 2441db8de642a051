/** To ask more files takes long, and those who choose so many choose no folder. */
const mostAsked = 100;

/** Whether there is a folder in a drop, as far as that can be told at once. Ask before anything is waited for. */
export function holdsFolder({ dataTransfer }: Pick<DragEvent, 'dataTransfer'>): boolean {
  return [...(dataTransfer?.items ?? [])]
    .slice(0, mostAsked)
    .some((item) => item.webkitGetAsEntry()?.isDirectory);
}
