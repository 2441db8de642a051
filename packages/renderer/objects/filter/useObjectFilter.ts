import { useMemo } from 'react';
import type { FilterPredicate } from './compareField.ts';
import { compileFilterPredicate } from './compileFilterPredicate.ts';

interface ObjectFilter {
  /** Accepts every item while the text is empty or wrong. */
  predicate: FilterPredicate;
  /** What is wrong with the text. */
  error: string | undefined;
  isActive: boolean;
}

/** The filter that the text describes. */
export function useObjectFilter(text: string): ObjectFilter {
  return useMemo(() => {
    const compiled = compileFilterPredicate(text);
    return {
      predicate: compiled.ok ? compiled.predicate : () => true,
      error: compiled.ok ? undefined : compiled.error,
      isActive: text.trim() !== '',
    };
  }, [text]);
}
