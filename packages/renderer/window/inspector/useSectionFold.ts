import { createStore, useStore } from 'zustand';

const openSections = createStore<Readonly<Record<string, boolean>>>()(() => ({}));

/** For a `Section` of the Inspector: whether the user wants to see it, whatever object he looks at. */
export function useSectionFold(title: string) {
  const isOpen = useStore(openSections, (sections) => sections[title] ?? false);
  return { isOpen, onOpenChange: (isOpen: boolean) => openSections.setState({ [title]: isOpen }) };
}
