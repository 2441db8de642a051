import { mostParts } from '@corvane/bridge/transfers/uploadConcurrency.ts';
import { MultipartPartsError } from './errors.ts';
import type { UploadedPart } from './listParts.ts';

/** How a file is cut into parts: all but the last have the same size. */
export interface PartPlan {
  /** Of the file. */
  size: number;
  partSize: number;
}

/** How many parts there are; throws when S3 would not take them. */
export function countParts({ size, partSize }: PartPlan): number {
  const count = Math.ceil(size / partSize);
  if (count < 1 || count > mostParts) {
    throw new Error(`Multipart upload would require ${count} parts; S3 allows at most 10,000`);
  }
  return count;
}

/** Parts are counted from 1. */
export function partStart({ partSize }: PartPlan, number: number): number {
  return (number - 1) * partSize;
}

export function partLength(plan: PartPlan, number: number): number {
  return Math.max(0, Math.min(plan.partSize, plan.size - partStart(plan, number)));
}

/** The parts by their numbers; throws when they cannot be parts of this file. */
export function validateExistingParts(
  parts: readonly UploadedPart[],
  plan: PartPlan,
): Map<number, UploadedPart> {
  const count = countParts(plan);
  const byNumber = new Map(parts.map((part) => [part.PartNumber, part]));
  const isInPlan = (number: number) => Number.isInteger(number) && number >= 1 && number <= count;
  if (byNumber.size < parts.length || ![...byNumber.keys()].every(isInPlan)) {
    throw new MultipartPartsError('Existing multipart upload contains an invalid part sequence');
  }
  const odd = parts.find(({ PartNumber, Size }) => Size !== partLength(plan, PartNumber));
  if (odd) throw new MultipartPartsError(`Existing multipart part ${odd.PartNumber} has an unexpected size`);
  return byNumber;
}
