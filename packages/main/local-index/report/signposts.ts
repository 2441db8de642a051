/** Behind so many children of a folder stands a signpost: so many are counted, at most, to find a page or the folder's end. */
const distance = 250;

interface Signpost {
  /** The folder's prefix. */
  folder: string;
  /** Of the child at which it stands, counted from 0. */
  position: number;
  /** From here on the child's keys follow. */
  key: string;
}

interface OpenFolder {
  prefix: string;
  childCount: number;
}

/** Sets up the signposts of all folders, from the sorted keys. */
export function* signpostsAlong(keys: Iterable<string>): Iterable<Signpost> {
  // The folders around the last key, each in the one before it.
  const around: OpenFolder[] = [{ prefix: '', childCount: 0 }];
  for (const key of keys) {
    while (!key.startsWith(around.at(-1)!.prefix)) around.pop();
    for (;;) {
      const folder = around.at(-1)!;
      const { prefix } = folder;
      // The object that stands for the folder itself is none of its children.
      if (key.length === prefix.length) break;
      const slash = key.indexOf('/', prefix.length);
      const child = slash < 0 ? key : key.slice(0, slash + 1);
      const position = folder.childCount++;
      if (position && position % distance === 0) yield { folder: prefix, position, key: child };
      if (slash < 0) break;
      around.push({ prefix: child, childCount: 0 });
    }
  }
}
