import { useRef, useState } from 'react';
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '../../ui/index.ts';
import { folderOf, type ObjectListItem, useToolMenu } from '../../window/index.ts';
import { ToolMenuItems } from '../tools/ToolMenuItems.tsx';
import type { ItemActions } from './itemActions.ts';

/** Where the menu opens, in pixels from its container's corner; without one, at the container itself. */
export interface MenuPlace {
  left: number;
  top: number;
}

interface Props {
  item: ObjectListItem;
  actions: ItemActions;
  place: MenuPlace | undefined;
  /** The menu has gone, and the keyboard is back where it was. */
  onClosed: () => void;
}

/**
 * What else can be done with a file. It is mounted when it is asked for, within a `relative` container, and opens at
 * once: a menu waiting in each row would make long lists slow.
 */
export function ItemMenu({ item, actions, place, onClosed }: Props) {
  const [isOpen, setOpen] = useState(true);
  const [opener] = useState(() => document.activeElement);
  const chosen = useRef<() => void>(undefined);
  const subject = { bucketName: actions.bucketName, currentPath: folderOf(item.key), items: [item] };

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
          // A press on the menu's button closes it: by that button's click, which would open it again otherwise.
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
        <ToolMenuItems
          tools={useToolMenu('object')}
          subject={subject}
          onChoose={(id) => {
            chosen.current = () => actions.openTool(id, subject);
          }}
        />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/** What the menu's trigger would say of itself. The real one stands beside it. */
const notAButton = { 'aria-haspopup': undefined, 'aria-expanded': undefined, 'aria-controls': undefined };
