/*
 * Draws one table row for a folder or an object as it was at the moment. Both kinds prepare their
 * texts and buttons and hand them to the shared `Row`, which does the placing, the focus and the
 * keys. The list owns the position and decides which row is current; that row and its buttons have
 * tabindex 0 and the others -1, so Tab does not stop at all of them.
 */
import type { PastFolder, PastObject } from '@corvane/bridge/history/timeTravel.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { RotateCcw } from 'lucide-react';
import type { ReactNode } from 'react';
import { columnClasses, NameCells } from '../../objects/index.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Button, RowButton } from '../../ui/index.ts';
import { DownloadVersionButton } from '../versions/DownloadVersionButton.tsx';

interface RowProps {
  /** The row's place in the whole list. */
  index: number;
  /** In pixels. */
  top: number;
  /** The Tab key leads to this row. */
  isCurrent: boolean;
  /**
   * Also runs when a button within the row gets the focus, because React's focus events bubble.
   * The list makes the row current then.
   */
  onFocus: () => void;
}

/** The column of the buttons. */
export const pastActions = 'w-20 shrink-0';

interface FolderProps extends RowProps {
  folder: PastFolder;
  onOpen: () => void;
}

/** A folder that held something at the moment. */
export function PastFolderRow({ folder, onOpen, ...row }: FolderProps) {
  // A folder has no size or time of its own here, so dashes fill those cells and keep the columns
  // in line.
  return (
    <Row
      {...row}
      item={folder}
      isFolder
      title={visibleName(folder.key)}
      size="—"
      modified="—"
      onOpen={onOpen}
    >
      <Button variant="ghost" size="sm" tabIndex={row.isCurrent ? 0 : -1} onClick={onOpen}>
        Open
      </Button>
    </Row>
  );
}

interface ObjectProps extends RowProps {
  bucketName: string;
  object: PastObject;
  /** The object cannot be restored just now. */
  isBlocked: boolean;
  onRestore: (object: PastObject) => void;
}

/** An object as it was at the moment. */
export function PastObjectRow({ bucketName, object, isBlocked, onRestore, ...row }: ObjectProps) {
  // `key` and `versionId` go to the download as they are, since they address the version. Only the
  // texts for the eye pass through `visibleName`.
  const { key, versionId, displayName, size, storageClass, lastModified } = object;
  const name = visibleName(displayName);
  // One fact a line in the row's title. For key 'a.txt' and version 'v-a.txt' without a storage
  // class, these are the two lines 'Key: a.txt' and 'VersionId: v-a.txt'.
  const facts = [
    `Key: ${visibleName(key)}`,
    `VersionId: ${visibleName(versionId)}`,
    ...(storageClass ? [`Storage: ${visibleName(storageClass)}`] : []),
  ];
  // No `onOpen` is passed, so a click or Enter on an object's row opens nothing; it acts through
  // its two buttons.
  return (
    <Row
      {...row}
      item={object}
      title={facts.join('\n')}
      size={formatObjectSize(size)}
      modified={formatExactTime(lastModified)}
    >
      <DownloadVersionButton
        version={{ bucketName, key, versionId }}
        label={`Download historical version of ${name}`}
        tabIndex={row.isCurrent ? 0 : -1}
      />
      <RowButton
        label={`Restore historical version of ${name}`}
        hint="Restore this version as latest"
        icon={RotateCcw}
        tabIndex={row.isCurrent ? 0 : -1}
        isBlocked={isBlocked}
        onClick={() => onRestore(object)}
      />
    </Row>
  );
}

interface CellsProps extends RowProps {
  /**
   * Objects fit here too, as they have the same fields and more. `Row` reads just the
   * `displayName`.
   */
  item: PastFolder;
  isFolder?: boolean;
  title: string;
  size: string;
  modified: string;
  /**
   * Missing for objects.
   */
  onOpen?: () => void;
  /** What can be done with it. */
  children: ReactNode;
}

function Row({
  index,
  top,
  isCurrent,
  onFocus,
  item,
  isFolder = false,
  title,
  size,
  modified,
  onOpen,
  children,
}: CellsProps) {
  // The row index for assistive technology counts from one and includes the heading, so index 0
  // becomes 2. `data-row` is what the list looks for when it moves the focus. Rows are placed by
  // `top`, and their height `h-8` has to agree with `rowHeight` in the list. The scroll margins
  // keep a focused row from ending up under the sticky headings.
  return (
    <tr
      data-row={index}
      aria-rowindex={index + 2}
      tabIndex={isCurrent ? 0 : -1}
      onFocus={onFocus}
      onClick={onOpen}
      onKeyDown={(event) => {
        // What comes from a button within is that button's own.
        if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
        // Otherwise the space bar would scroll the dialog.
        event.preventDefault();
        // Held down, the key would open one folder after the other.
        if (!event.repeat) onOpen?.();
      }}
      className="absolute inset-x-0 flex h-8 scroll-mt-28 scroll-mb-2 items-center rounded-md px-1.5 -outline-offset-2 hover:bg-hover"
      style={{ top }}
    >
      <NameCells name={item.displayName} isFolder={isFolder} title={title} />
      <td className={`${columnClasses.size} text-muted`}>{size}</td>
      <td className={`${columnClasses.lastModified} text-muted`}>{modified}</td>
      <td className={`${pastActions} flex justify-end`}>{children}</td>
    </tr>
  );
}
