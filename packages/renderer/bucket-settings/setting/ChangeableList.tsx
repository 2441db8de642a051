import type { ComponentProps, ReactNode } from 'react';
import { AddButton } from './AddButton.tsx';
import { SettingChanges } from './SettingChanges.tsx';
import { SettingList } from './SettingList.tsx';
import type { useListChanges } from './useListChanges.ts';

interface Props<Item>
  extends Pick<ComponentProps<typeof SettingList>, 'title' | 'icon' | 'nothing' | 'notice' | 'form'> {
  addLabel: string;
  items: readonly Item[];
  changes: Pick<ReturnType<typeof useListChanges>, 'list' | 'isFormOpen' | 'openForm'>;
  /** Draws one of them as a card. */
  children: (item: Item, index: number) => ReactNode;
}

/** What a bucket has several of, with a form to add one. */
export function ChangeableList<Item>({
  addLabel,
  items,
  changes: { list, isFormOpen, openForm },
  form,
  children,
  ...heading
}: Props<Item>) {
  const addButton = (
    <AddButton isOpen={isFormOpen} onClick={() => openForm(!isFormOpen)}>
      {addLabel}
    </AddButton>
  );
  return (
    <SettingChanges>
      <SettingList
        // The list gets the focus when the card that had it was deleted.
        ref={list}
        count={items.length}
        actions={addButton}
        form={isFormOpen && form}
        {...heading}
      >
        <ul className="grid gap-2">{items.map(children)}</ul>
      </SettingList>
    </SettingChanges>
  );
}
