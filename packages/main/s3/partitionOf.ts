import { partition } from '@aws-sdk/core/client';

/** The part of AWS that a Region belongs to, as ARNs name it: "aws", "aws-cn", "aws-us-gov" and others. */
export function partitionOf(region: string): string {
  return partition(region).name;
}
