import { useReducer } from 'react';

/** What the user fills in, and a function that changes some of it. */
export function useDraft<Draft extends object>(first: Draft) {
  return useReducer((before: Draft, changed: Partial<Draft>): Draft => ({ ...before, ...changed }), first);
}
