import {
  ArchiveRestore,
  ArrowLeftRight,
  Code,
  Copy,
  DatabaseZap,
  FileSliders,
  History,
  Link,
  type LucideIcon,
  PencilLine,
  SquareArrowOutUpRight,
  Tags,
} from 'lucide-react';
import { useRef, useState } from 'react';
import { useEditInPlaceOpening } from '../../edit-in-place/index.ts';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '../../ui/index.ts';
import { useAreaVisible } from '../../window/index.ts';
import type { ObjectListItem } from '../listing/listItem.ts';
import type { ItemActions } from './itemActions.ts';
import { canBeQueried, canBeRenamed, canBeRestored, isArchived } from './storageClasses.ts';

/** Where the menu opens, in pixels from its container's corner; without one, at the container itself. */
export interface MenuPlace {
  left: number;
  top: number;
}

interface Props {
  item: ObjectListItem;
  actions: ItemActions;
  place: MenuPlace | undefined;
  /** It has gone, and the keyboard is back where it was. */
  onClosed: () => void;
}

interface Entry {
  label: string;
  icon: LucideIcon;
  /** Absent when it is not offered. */
  run: (() => void) | false | undefined;
  /** Why it cannot be done now. */
  obstacle?: string | undefined;
}

/**
 * What else can be done with a file. It is mounted when it is asked for, within a `relative` container, and opens at
 * once: a menu waiting in each row would make long lists slow.
 */
export function ItemMenu({ item, actions, place, onClosed }: Props) {
  const [isOpen, setOpen] = useState(true);
  const [opener] = useState(() => document.activeElement);
  const chosen = useRef<() => void>(undefined);
  const entries = useEntries(item, actions);

  return (
    <DropdownMenu open={isOpen} onOpenChange={setOpen} modal={false}>
      <DropdownMenuTrigger asChild>
        <span {...notAButton} className="pointer-events-none absolute" style={place ?? { inset: 0 }} />
      </DropdownMenuTrigger>
      <DropdownMenuContent
        align={place ? 'start' : 'end'}
        aria-label={`Actions for ${item.displayName}`}
        aria-labelledby={undefined}
        className="min-w-52"
        onInteractOutside={(event) => {
          // A press on its button closes it: by that button's click, which would open it again otherwise.
          if ((event.target as Element).closest('[aria-haspopup=menu][aria-expanded=true]'))
            event.preventDefault();
        }}
        onCloseAutoFocus={(event) => {
          event.preventDefault();
          // Before the action: the dialog that it opens gives the keyboard back to here.
          if (document.activeElement === document.body) (opener as HTMLElement | null)?.focus();
          onClosed();
          chosen.current?.();
        }}
      >
        {entries.map(({ label, icon: Icon, run, obstacle }) => (
          <DropdownMenuItem
            key={label}
            disabled={obstacle !== undefined}
            onSelect={() => {
              chosen.current = run || undefined;
            }}
          >
            <Icon />
            <span>
              {label}
              {obstacle && <span className="block text-xs">{obstacle}</span>}
            </span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/** What the menu's trigger would say of itself. The real one stands beside it. */
const notAButton = { 'aria-haspopup': undefined, 'aria-expanded': undefined, 'aria-controls': undefined };

function useEntries(item: ObjectListItem, actions: ItemActions): Entry[] {
  const showsCode = useAreaVisible('automation');
  const isOpening = useEditInPlaceOpening(item.key);
  const { key, storageClass } = item;
  const { onCodeGeneration, onEditInPlace } = actions;
  const withKey = (action: ((key: string) => void) | undefined) => action && (() => action(key));
  const entries: Entry[] = [
    {
      label: 'Edit in local app',
      icon: SquareArrowOutUpRight,
      run: onEditInPlace && (() => onEditInPlace(key, item)),
      obstacle: isArchived(storageClass)
        ? 'Restore the object from Glacier first'
        : isOpening
          ? 'Opening for editing…'
          : undefined,
    },
    { label: 'Copy ARN', icon: Copy, run: withKey(actions.onCopyArn) },
    { label: 'Copy CloudFront URL', icon: Link, run: withKey(actions.onCopyCloudFrontUrl) },
    {
      label: 'Generate code',
      icon: Code,
      run: showsCode && onCodeGeneration && (() => onCodeGeneration(key, false)),
    },
    {
      label: 'Query with S3 Select',
      icon: DatabaseZap,
      run: canBeQueried(key) && withKey(actions.onQuery),
    },
    { label: 'Edit tags', icon: Tags, run: withKey(actions.onTags) },
    { label: 'Transfer to bucket or profile', icon: ArrowLeftRight, run: withKey(actions.onTransfer) },
    { label: 'Rename', icon: PencilLine, run: canBeRenamed(storageClass) && withKey(actions.onRename) },
    { label: 'Edit metadata', icon: FileSliders, run: withKey(actions.onMetadata) },
    { label: 'View versions', icon: History, run: withKey(actions.onShowVersions) },
    {
      label: 'Restore from Glacier',
      icon: ArchiveRestore,
      run: canBeRestored(storageClass) && withKey(actions.onRestore),
    },
  ];
  return entries.filter(({ run }) => run);
}
