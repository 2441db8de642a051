/*
 * Offers to copy a bucket's website address and does it. The offer rests on an answer kept for
 * some minutes, while the action reads the configuration anew at the click and ends in a copy or
 * in a toast that says why not.
 */
import { Globe } from 'lucide-react';
import { messageOf } from '../../answers/messageOf.ts';
import { useProviderCapabilities } from '../../connections/index.ts';
import { useChange } from '../../requests/index.ts';
import { useCopyText, useToast } from '../../ui/index.ts';
import type { Tool } from '../../window/index.ts';
import { readBucketWebsite, useBucketWebsite } from './useBucketWebsite.ts';

/** Copies the address at which a bucket is a website. */
export const copyWebsiteUrl: Tool = {
  id: 'copy-website-url',
  on: 'folder',
  label: 'Copy website URL',
  icon: Globe,
  menu: [2, 6],
  useOffer({ bucketName }) {
    const { isCompatible } = useProviderCapabilities();
    // Nothing is asked where `isCompatible` holds, so without a kept answer the tool is not
    // offered there.
    const website = useBucketWebsite(bucketName, { enabled: !isCompatible });
    return website.isSuccess && website.data.websiteUrl ? {} : undefined;
  },
  useAction() {
    const { push } = useToast();
    const copyText = useCopyText();
    const read = useChange({ request: readBucketWebsite });
    return async ({ bucketName }) => {
      try {
        const { config, websiteUrl } = await read(bucketName);
        // `await` keeps a rejected copy inside this `try`, so that it ends in the error toast.
        if (websiteUrl)
          return await copyText(websiteUrl, {
            copied: { title: 'Website URL copied', message: websiteUrl },
            failed: { title: 'Copy failed', message: "Couldn't copy to clipboard." },
          });
        // A `config` without an address is a website whose address is unknown; neither means no
        // website.
        push({
          title: 'No website endpoint',
          message: config
            ? 'Only the provider of this storage knows where its websites are.'
            : 'Static website hosting is not enabled for this bucket.',
        });
      } catch (error) {
        push({ variant: 'error', title: 'Copy failed', message: messageOf(error, '') });
      }
    };
  },
};
