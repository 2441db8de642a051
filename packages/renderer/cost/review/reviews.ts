import { createStore, type StoreApi } from 'zustand';
import type { BillableOperationEstimate, BillableOperationRequest } from '../estimator/estimate.ts';
import { estimateBillableOperation } from '../estimator/estimateBillableOperation.ts';

/** Asks the user to accept what an action costs and needs. Answers false when it must not be sent. */
export type ConfirmBillableOperation = (request: BillableOperationRequest) => Promise<boolean>;

/** A review that the user has not answered yet. */
export interface Review {
  id: number;
  request: BillableOperationRequest;
  estimate: BillableOperationEstimate;
  settle(approved: boolean): void;
}

export interface Reviews {
  /** In the order in which they were asked for; the first one shows. */
  list: StoreApi<{ waiting: readonly Review[] }>;
  confirm: ConfirmBillableOperation;
  /** Answers the review that shows, and makes way for the next. */
  answer(approved: boolean): void;
}

/** Lets any number of screens ask for reviews, of which one shows at a time. */
export function createReviews(options: {
  /** Counts for requests that name no Region. Undefined while connected to a server where AWS bills nothing. */
  currentRegion(): string | undefined;
  /** Asks whether to go on, without a word about costs. */
  askPlainly(question: { title: string; details: readonly string[] }): Promise<boolean>;
  /** Told when there can be no review. The action counts as declined then. */
  onFailure(error: unknown): void;
}): Reviews {
  const list = createStore<{ waiting: readonly Review[] }>(() => ({ waiting: [] }));
  let asked = 0;
  return {
    list,
    async confirm(asIs) {
      try {
        const currentRegion = options.currentRegion();
        const request = { ...asIs, region: asIs.region?.trim() || currentRegion };
        const estimate = estimateBillableOperation(request);
        if (currentRegion === undefined && !mayBeBilledAnywhere(request)) {
          if (!request.isOnlyQuestion) return true;
          const { resource, details = [] } = request;
          return await options.askPlainly({
            title: estimate.title,
            details: resource ? [resource, ...details] : details,
          });
        }
        return await new Promise<boolean>((settle) => {
          asked += 1;
          const review = { id: asked, request, estimate, settle };
          list.setState(({ waiting }) => ({ waiting: [...waiting, review] }));
        });
      } catch (error) {
        options.onFailure(error);
        return false;
      }
    },
    answer(approved) {
      const [current, ...waiting] = list.getState().waiting;
      list.setState({ waiting });
      current?.settle(approved);
    },
  };
}

/** Whether there is something to review whatever server the window is connected to. */
function mayBeBilledAnywhere({ operation, involvesOtherAccount }: BillableOperationRequest): boolean {
  return operation === 's3-compatible-request' || involvesOtherAccount === true;
}
