/*
 * Feeds the index search from what is typed. The text is taken over after a pause, turned into a
 * filter together with the conditions for current objects, and then asked through a cached read. A
 * text that cannot be parsed yields a fault and stops the request.
 */
import type { InventoryFilter } from '@corvane/bridge/local-index/inventoryFilter.ts';
import { keepPreviousData } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useRead } from '../../requests/index.ts';
import { typingPause } from '../../window/index.ts';
import { toInventoryFilter } from './toInventoryFilter.ts';

export const orders = {
  key: { label: 'By name', orderBy: 'key', orderDir: 'asc' },
  largest: { label: 'Largest first', orderBy: 'size', orderDir: 'desc' },
  newest: { label: 'Newest first', orderBy: 'lastModified', orderDir: 'desc' },
  oldest: { label: 'Oldest first', orderBy: 'lastModified', orderDir: 'asc' },
} as const;

export interface IndexQuestion {
  text: string;
  order: keyof typeof orders;
  /** Also finds old versions and what was deleted. */
  withHistory: boolean;
  limit: number;
}

const test = (column: 'isLatest' | 'isDeleteMarker', value: boolean): InventoryFilter => ({
  kind: 'condition',
  column,
  operator: 'equals',
  value,
});
/**
 * Put ahead of the user's own conditions unless history is wanted.
 */
const current = [test('isLatest', true), test('isDeleteMarker', false)];

/** Searches the index a moment after something was typed, and tells what is wrong with the text. */
export function useIndexSearch(bucketName: string, question: IndexQuestion) {
  const { text, order, withHistory, limit } = question;
  const [typed, setTyped] = useState(text);
  // Each further keystroke cancels the pending timer, so only the text that stands still for the
  // whole pause is searched.
  useEffect(() => {
    const timer = setTimeout(() => setTyped(text), typingPause);
    return () => clearTimeout(timer);
  }, [text]);
  const { filter, fault } = readFilter(typed, withHistory);
  const { orderBy, orderDir } = orders[order];
  // The key leaves out withHistory, since the filter already differs by it. Earlier rows stay as
  // placeholder while a new question is answered, so the list does not flash empty.
  const reading = useRead({
    key: ['localIndex', bucketName, 'search', filter, order, limit],
    request: () => api.inventorySearch({ bucket: bucketName, filter, orderBy, orderDir, limit }),
    reason: 'The index could not be searched',
    enabled: !fault,
    placeholderData: keepPreviousData,
  });
  // Counts the typing pause as searching too, because the rows shown do not yet answer the text.
  return { reading, fault, isSearching: reading.isFetching || typed !== text };
}

function readFilter(text: string, withHistory: boolean): { filter?: InventoryFilter; fault?: string } {
  try {
    const wanted = toInventoryFilter(text);
    // An empty text with history leaves no condition at all, and then no filter is sent.
    const children = [...(withHistory ? [] : current), ...(wanted ? [wanted] : [])];
    return children.length ? { filter: { kind: 'allOf', children } } : {};
  } catch (error) {
    return { fault: messageOf(error, 'Invalid expression') };
  }
}
