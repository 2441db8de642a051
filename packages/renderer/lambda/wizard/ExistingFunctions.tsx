/*
 * Lists the functions of a Region in a folding sidebar and checks which of them can be redeployed
 * for this bucket. The list is read first, and its ARNs then drive a second read whose results are
 * handed out card by card. Loading and deleting are passed up to the parent. The sidebar remembers
 * separately whether it is open in a wide and in a narrow window.
 */
import type { RedeployPlan } from '@corvane/bridge/lambda/redeploy.ts';
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useMediaQuery } from '../../hooks/useMediaQuery.ts';
import { dataOf, useRead } from '../../requests/index.ts';
import { IconButton, InlineNotice, NoticeButton, Skeleton } from '../../ui/index.ts';
import { ExistingFunctionCard } from './ExistingFunctionCard.tsx';
import { FoldingSidebar } from './FoldingSidebar.tsx';
import { LambdaSectionErrorBoundary } from './LambdaSectionErrorBoundary.tsx';

interface Props {
  bucketName: string;
  region: string;
  isDeploying: boolean;
  /** Takes a function up into the builder. */
  onLoad: (plan: RedeployPlan) => Promise<void>;
  onDelete: (functionArn: string) => Promise<void>;
}

/** The functions that Corvane has made where the bucket is. */
export function ExistingFunctions({ bucketName, region, isDeploying, onLoad, onDelete }: Props) {
  const reading = useRead({
    key: ['lambdaBuilderFunctions', region],
    // One request for at most 50 functions is made, and no further page is asked for here.
    request: () => api.lambdaBuilderListFunctions({ region, maxItems: 50 }),
  });
  // The array is also the reset key of the error boundary below, so a different list gives cards
  // that crashed another try.
  const functions = dataOf(reading)?.functions ?? [];
  const functionArns = functions.map(({ functionArn }) => functionArn);
  // The ARNs are part of the key, so a list with other functions is checked anew. An empty list
  // asks nothing. While no result is there and no error either, the cards get undefined and say
  // that they are checking.
  const checking = useRead({
    key: ['lambdaBuilderFunctions', region, 'redeploy', bucketName, functionArns],
    request: () => api.lambdaBuilderRedeployEligibility({ bucketName, region, functionArns }),
    enabled: functionArns.length > 0,
    staleTime: 0,
    retries: 0,
  });
  // What could not be checked is looked at again when the user wants to redeploy it.
  const unchecked = checking.error ? { redeployable: true, reason: '' } : undefined;
  const read = () => void reading.refetch();
  const isWide = useMediaQuery('(width >= 64rem)');
  // Starts open where there is room and folded where there is not. Crossing 64rem switches between
  // the two flags without changing either.
  const [open, setBothOpen] = useState({ wide: true, narrow: false });
  const isOpen = isWide ? open.wide : open.narrow;
  const setOpen = (next: boolean) => setBothOpen({ ...open, [isWide ? 'wide' : 'narrow']: next });
  // If onLoad rejects, the sidebar stays open and the error reaches the card, which shows it.
  const load = async (plan: RedeployPlan) => {
    await onLoad(plan);
    // It would lie over what was loaded.
    if (!isWide) setOpen(false);
  };
  return (
    <FoldingSidebar
      title="Existing Functions"
      isOpen={isOpen}
      onOpenChange={setOpen}
      actions={
        <IconButton compact label="Refresh" loading={reading.isFetching} onClick={read}>
          <RefreshCw />
        </IconButton>
      }
    >
      <p className="text-muted text-xs">Lambda functions in {region}</p>
      {reading.isLoadingError ? (
        <InlineNotice variant="danger" title="The functions could not be listed">
          {messageOf(reading.error, 'Unknown error')}
          <NoticeButton onClick={read}>Try again</NoticeButton>
        </InlineNotice>
      ) : reading.isPending ? (
        <Skeleton className="h-16" />
      ) : functions.length === 0 ? (
        <p className="text-muted text-xs">No Lambda functions found</p>
      ) : (
        <LambdaSectionErrorBoundary section="Existing functions" resetKey={functions}>
          <ul className="grid gap-2">
            {functions.map((each) => (
              <ExistingFunctionCard
                key={each.functionArn}
                listed={each}
                bucketName={bucketName}
                eligibility={dataOf(checking)?.results[each.functionArn] ?? unchecked}
                isDeploying={isDeploying}
                onLoad={load}
                onDelete={() => onDelete(each.functionArn)}
              />
            ))}
          </ul>
        </LambdaSectionErrorBoundary>
      )}
    </FoldingSidebar>
  );
}
