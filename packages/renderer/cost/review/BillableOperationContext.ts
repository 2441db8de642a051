import { createContext, useContext } from 'react';
import type { ConfirmBillableOperation } from './reviews.ts';

/** Carries the function that asks for a review; none outside the provider. */
export const BillableOperationContext = createContext<ConfirmBillableOperation | null>(null);

/** The function that shows an action's costs and permissions, and answers whether the user accepts them. */
export function useBillableOperation(): ConfirmBillableOperation {
  const confirm = useContext(BillableOperationContext);
  if (!confirm) throw new Error('useBillableOperation must be used inside BillableOperationProvider');
  return confirm;
}

/** What `useBillableOperation` answers, or null outside the provider: nothing that costs money may be sent then. */
export function useOptionalBillableOperation(): ConfirmBillableOperation | null {
  return useContext(BillableOperationContext);
}
