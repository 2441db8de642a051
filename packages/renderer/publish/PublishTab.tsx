/*
 * Stacks the publishing panels under one chosen environment. `useEnvironments` holds the choice,
 * the first panel changes it, and the others get the environment or only its distribution, except
 * for the edge functions, which depend on neither.
 */
import { CacheMisses } from './cache/CacheMisses.tsx';
import { CacheRules } from './cache/CacheRules.tsx';
import { DeploySite } from './deploy/DeploySite.tsx';
import { EnvironmentsPanel } from './environments/EnvironmentsPanel.tsx';
import { EdgeFunctions } from './functions/EdgeFunctions.tsx';
import { SignedDelivery } from './signing/SignedDelivery.tsx';
import { useEnvironments } from './useEnvironments.ts';

/** Puts local folders on the web, and looks after what visitors get. */
export function PublishTab() {
  // The keys with the environment's id mount a panel anew on another choice, so its local state
  // does not carry over. The words before the id keep sibling keys apart.
  const { reading, environment, choose } = useEnvironments();
  return (
    <>
      <EnvironmentsPanel reading={reading} chosen={environment} onChoose={choose} />
      <DeploySite key={environment?.id} environment={environment} />
      <CacheRules distributionId={environment?.distributionId} />
      <CacheMisses key={`logs ${environment?.id}`} distributionId={environment?.distributionId} />
      <SignedDelivery key={`signing ${environment?.id}`} distributionId={environment?.distributionId} />
      <EdgeFunctions />
    </>
  );
}
