/*
 * Builds the buttons of a row or card from one item and the actions handed in, and mounts a file's
 * menu when it is asked for. The open menu is the caller's state: it is read from `menu` and
 * changed through `onMenuChange`. A running download or deletion puts a spinner in its button's
 * place, so the same work can't be started there twice.
 */
import { Download, Ellipsis, Eye, Trash2 } from 'lucide-react';
import type { Dispatch, SetStateAction } from 'react';
import { useDownloadProgress } from '../../transfers/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { ItemButton, ItemSpinner } from './ItemButton.tsx';
import { ItemMenu, type MenuPlace } from './ItemMenu.tsx';
import type { ItemActions } from './itemActions.ts';

/** A menu that is open: an id of its own for each time, and where, unless at its button. */
export interface OpenItemMenu {
  /**
   * Serves as the `key` of ItemMenu, so a new id mounts a fresh menu even if another is still
   * closing. The menu's button takes the time stamp of its click.
   */
  id: number;
  place?: MenuPlace;
}

interface Props {
  item: ObjectListItem;
  actions: ItemActions;
  /** False until the item is first pointed at or has the keyboard's focus. */
  showsIcons: boolean;
  isDownloadPending: boolean;
  isDeletePending: boolean;
  menu: OpenItemMenu | undefined;
  onMenuChange: Dispatch<SetStateAction<OpenItemMenu | undefined>>;
}

/** What a row or card offers while it is pointed at, and a file's menu. Needs a `relative` container. */
export function ItemButtons({
  item,
  actions,
  showsIcons,
  isDownloadPending,
  isDeletePending,
  menu,
  onMenuChange,
}: Props) {
  const { key, displayName, isFolder } = item;
  const { openTool, fileTools, folderTools } = actions;
  const items = [item];
  // `rowButton` is asserted, so a tool without one would throw here. A folder goes to its tool as
  // `currentPath`, a file within `items`.
  const toolButtons = (isFolder ? folderTools : fileTools).map(({ id, icon, rowButton }) => (
    <ItemButton
      key={id}
      label={rowButton!.label(displayName)}
      hint={rowButton!.hint}
      icon={showsIcons ? icon : undefined}
      onClick={() => openTool(id, isFolder ? { currentPath: key } : { items })}
    />
  ));
  // Deleting takes a folder as an item too, unlike the folder tools above.
  const deleteButton = isDeletePending ? (
    <ItemSpinner label={`Deleting ${displayName}`} />
  ) : (
    <ItemButton
      label={`Delete ${displayName}`}
      hint={isFolder ? 'Delete folder' : 'Delete file'}
      icon={showsIcons ? Trash2 : undefined}
      onClick={() => openTool('object-delete', { items })}
    />
  );

  // Folders have no menu: whatever `menu` holds, it is not drawn for them.
  if (isFolder)
    return (
      <>
        {toolButtons}
        {deleteButton}
      </>
    );
  return (
    <>
      <ItemButton
        label={`Preview ${displayName}`}
        hint="Preview object"
        icon={showsIcons ? Eye : undefined}
        onClick={() => openTool('object-preview', { items })}
      />
      {isDownloadPending ? (
        <DownloadRing item={item} bucketName={actions.bucketName} />
      ) : (
        <ItemButton
          label={`Download ${displayName}`}
          hint="Download object"
          icon={showsIcons ? Download : undefined}
          onClick={() => openTool('object-download', { items })}
        />
      )}
      {toolButtons}
      <ItemButton
        label={`More actions for ${displayName}`}
        hint="More actions"
        icon={showsIcons ? Ellipsis : undefined}
        aria-haspopup="menu"
        aria-expanded={menu !== undefined}
        onClick={({ timeStamp }) => onMenuChange(menu ? undefined : { id: timeStamp })}
      />
      {deleteButton}
      {menu && (
        <ItemMenu
          key={menu.id}
          item={item}
          actions={actions}
          place={menu.place}
          // Another menu may have opened meanwhile, elsewhere on the item.
          onClosed={() => onMenuChange((now) => (now?.id === menu.id ? undefined : now))}
        />
      )}
    </>
  );
}

/**
 * A component of its own, so that progress is followed only while a download is pending, and each
 * step draws the ring again instead of all the buttons.
 */
function DownloadRing({ item, bucketName }: Pick<Props, 'item'> & { bucketName: string }) {
  const { key, displayName } = item;
  const { share, text } = useDownloadProgress({ bucketName, key });
  return <ItemSpinner label={`Downloading ${displayName}`} hint={text} share={share} />;
}
