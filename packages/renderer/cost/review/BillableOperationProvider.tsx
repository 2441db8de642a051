import { type ReactNode, useState } from 'react';
import { useStore } from 'zustand';
import { askToConfirm, useToast } from '../../ui/index.ts';
import { BillableOperationContext } from './BillableOperationContext.ts';
import { CostPermissionReviewDialog } from './CostPermissionReviewDialog.tsx';
import { createReviews } from './reviews.ts';

interface BillableOperationProviderProps {
  /**
   * The Region that the window shows, for requests that name none; undefined while it is connected to a server where
   * AWS bills nothing. Read anew for each request.
   */
  currentRegion: () => string | undefined;
  children: ReactNode;
}

/** Lets everything within it ask the user to review what an action costs and needs, and shows the reviews. */
export function BillableOperationProvider({ currentRegion, children }: BillableOperationProviderProps) {
  const { push } = useToast();
  const [{ list, confirm, answer }] = useState(() =>
    createReviews({
      currentRegion,
      askPlainly: ({ title, details }) =>
        askToConfirm({ title, message: details.join('\n'), confirmLabel: 'Continue' }),
      onFailure(error) {
        console.error('[Cost] An action could not be reviewed:', error);
        push({
          variant: 'error',
          title: 'Cost review unavailable',
          message: 'Corvane cannot tell what this action costs, so it was not started.',
        });
      },
    }),
  );
  const current = useStore(list, ({ waiting }) => waiting[0]);
  return (
    <BillableOperationContext value={confirm}>
      {children}
      <CostPermissionReviewDialog review={current} onAnswer={answer} />
    </BillableOperationContext>
  );
}
