import { visibleName } from '@corvane/bridge/visibleText.ts';
import { folderOf } from '../../window/index.ts';

/** Names the way to the folder above: "Up to photos". */
export function upLabel(path: string): string {
  const parent = folderOf(path.slice(0, -1));
  return `Up to ${parent ? visibleName(parent.split('/').at(-2) || '/') : 'bucket root'}`;
}
