import { ArrowLeftRight, Download, Ellipsis, Eye, FolderPen, Trash2 } from 'lucide-react';
import type { Dispatch, SetStateAction } from 'react';
import { useDownloadProgress } from '../actions/useDownloadObject.ts';
import type { ObjectListItem } from '../listing/listItem.ts';
import { ItemButton, ItemSpinner } from './ItemButton.tsx';
import { ItemMenu, type MenuPlace } from './ItemMenu.tsx';
import type { ItemActions } from './itemActions.ts';

/** A menu that is open: an id of its own for each time, and where, unless at its button. */
export interface OpenItemMenu {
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
  const { onRenameFolder, onTransfer } = actions;
  const deleteButton = isDeletePending ? (
    <ItemSpinner label={`Deleting ${displayName}`} />
  ) : (
    <ItemButton
      label={`Delete ${displayName}`}
      hint={isFolder ? 'Delete folder' : 'Delete file'}
      icon={showsIcons ? Trash2 : undefined}
      onClick={(event) => actions.onDelete(event, item)}
    />
  );

  if (isFolder)
    return (
      <>
        {onRenameFolder && (
          <ItemButton
            label={`Rename or move folder ${displayName}`}
            hint="Rename or move folder"
            icon={showsIcons ? FolderPen : undefined}
            onClick={() => onRenameFolder(key)}
          />
        )}
        {deleteButton}
      </>
    );
  return (
    <>
      <ItemButton
        label={`Preview ${displayName}`}
        hint="Preview object"
        icon={showsIcons ? Eye : undefined}
        onClick={() => (actions.onPreview ?? actions.onFileClick)(key)}
      />
      {isDownloadPending ? (
        <DownloadRing item={item} />
      ) : (
        <ItemButton
          label={`Download ${displayName}`}
          hint="Download object"
          icon={showsIcons ? Download : undefined}
          onClick={() => actions.onDownload(key)}
        />
      )}
      {onTransfer && (
        <ItemButton
          label={`Transfer ${displayName} to another bucket or profile`}
          hint="Transfer to another bucket or profile"
          icon={showsIcons ? ArrowLeftRight : undefined}
          onClick={() => onTransfer(key)}
        />
      )}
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
          // Another may have opened meanwhile, elsewhere on the item.
          onClosed={() => onMenuChange((now) => (now?.id === menu.id ? undefined : now))}
        />
      )}
    </>
  );
}

function DownloadRing({ item: { key, displayName } }: Pick<Props, 'item'>) {
  const { share, text } = useDownloadProgress(key);
  return <ItemSpinner label={`Downloading ${displayName}`} hint={text} share={share} />;
}
