/*
 * Holds the checked keys of one folder and the anchor from which ranges are measured; both begin
 * anew with the place. The keys are pruned as the loaded ones change, then matched against the
 * shown items, and the files among those go to the Inspector's store.
 */
import { useEffect, useMemo } from 'react';
import { useSteady } from '../../hooks/useSteady.ts';
import { inspectorStore, type ObjectListItem } from '../../window/index.ts';
import { pruneSelection, toggleSelectionRange } from './selection.ts';
import { useStateIn } from './useStateIn.ts';

/** Tells the Inspector, which sums them up. */
const { setMultiSelectKeys } = inspectorStore.getState();

const nothing: ReadonlySet<string> = new Set();

/** The checked objects of a folder. The functions keep their identity. */
export function useSelection(
  place: string,
  shownItems: readonly ObjectListItem[],
  loadedKeys: ReadonlySet<string>,
) {
  const [selected, setSelected] = useStateIn(place, nothing);
  /** Where a range begins. */
  const [anchorKey, setAnchor] = useStateIn<string | undefined>(place, undefined);

  // Pruned by what is loaded, not by what is shown: a filter can hide a checked object without
  // unchecking it, so selected may hold more keys than selectedItems.
  useEffect(() => setSelected((keys) => pruneSelection(keys, loadedKeys)), [loadedKeys, setSelected]);

  const selectedItems = useMemo(
    () => (selected.size === 0 ? [] : shownItems.filter(({ key }) => selected.has(key))),
    [selected, shownItems],
  );
  useEffect(() => {
    // Folders count as checked here, but the Inspector is not told of them.
    const files = selectedItems.filter(({ isFolder }) => !isFolder);
    setMultiSelectKeys(files.map(({ key }) => key));
  }, [selectedItems]);
  // The store outlives this component, so the keys are taken back on unmount.
  useEffect(() => () => setMultiSelectKeys([]), []);

  // Without the length check an empty list would count as all selected, as 0 equals 0.
  const isAllSelected = shownItems.length > 0 && selectedItems.length === shownItems.length;
  const shownKeys = () => shownItems.map(({ key }) => key);

  const changes = useSteady({
    toggle(targetKey: string, { range }: { range: boolean }) {
      const orderedKeys = range ? shownKeys() : [];
      setSelected((keys) =>
        toggleSelectionRange({ orderedKeys, selected: keys, anchorKey, targetKey, range }),
      );
      setAnchor(targetKey);
    },
    /** Checks everything from the anchor to this item. */
    extend(fromKey: string, toKey: string) {
      const anchor = anchorKey ?? fromKey;
      // The toggle starts from the same state whether the target was checked or not: with anchor
      // b, target d and b, c, d checked, it is given b and c.
      const before = new Set(selected).add(anchor);
      before.delete(toKey);
      setSelected(
        toggleSelectionRange({
          orderedKeys: shownKeys(),
          selected: before,
          anchorKey: anchor,
          targetKey: toKey,
          range: true,
        }),
      );
      // The anchor stays where it was, unlike in toggle, so that extending again measures from the
      // same row.
      setAnchor(anchor);
    },
    toggleAll() {
      setAnchor(undefined);
      setSelected(isAllSelected ? nothing : new Set(shownKeys()));
    },
    selectOnly(key: string) {
      setSelected(new Set([key]));
      setAnchor(key);
    },
    selectAll: () => setSelected(new Set(shownKeys())),
    clear: () => setSelected(nothing),
  });
  return { selected, selectedItems, isAllSelected, ...changes };
}
