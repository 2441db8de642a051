import { fileKindForKey, fileKindIcons } from '../../text/fileKind.ts';
import { ItemName } from '../../ui/index.ts';
import { columnClasses } from './ObjectTable.tsx';

interface Props {
  name: string;
  isFolder: boolean;
  /** Shown while the pointer rests on the name. */
  title: string;
}

/** The icon and the name of a row's file or folder. */
export function NameCells({ name, isFolder, title }: Props) {
  const Icon = fileKindIcons[fileKindForKey(name, isFolder)];
  return (
    <>
      <td className={columnClasses.icon}>
        <Icon aria-hidden className={isFolder ? 'size-4 fill-accent/20 text-accent' : 'size-4 text-muted'} />
      </td>
      <td title={title} className={isFolder ? `${columnClasses.name} font-medium` : columnClasses.name}>
        <ItemName name={name} />
      </td>
    </>
  );
}
