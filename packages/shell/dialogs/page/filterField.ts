import type { FileFilter } from '../messages.ts';
import { el } from './elements.ts';

/** Lets the user pick one of the file types; null when there is nothing to pick. */
export function filterField(
  filters: readonly FileFilter[],
  onPick: (filter: FileFilter) => void,
): HTMLElement | null {
  if (filters.length === 0) return null;
  const field = el(
    'select',
    { ariaLabel: 'File type', disabled: filters.length === 1 },
    ...filters.map((filter, index) => el('option', { value: String(index) }, describe(filter))),
  );
  field.addEventListener('change', () => onPick(filters[field.selectedIndex]!));
  return field;
}

function describe({ name, extensions }: FileFilter): string {
  return extensions.includes('*')
    ? name
    : `${name} (${extensions.map((extension) => `.${extension}`).join(', ')})`;
}
