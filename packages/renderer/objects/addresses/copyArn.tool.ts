/*
 * Offers the copying of an object's ARN as a tool; its action takes the first item and needs at
 * least one.
 */
import { Copy } from 'lucide-react';
import type { Tool } from '../../window/index.ts';
import { useCopyArn } from './useCopyArn.ts';

/** Copies the ARN of an object. */
export const copyObjectArn: Tool = {
  id: 'object-copy-arn',
  on: 'object',
  label: 'Copy ARN',
  icon: Copy,
  menu: [1, 2],
  useAction() {
    const copyArn = useCopyArn();
    return ({ bucketName, items: [item] }) => copyArn(bucketName, item!.key);
  },
};
