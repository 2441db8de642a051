import { noWebsite } from '@corvane/bridge/bucket-settings/website.ts';
import { Globe } from 'lucide-react';
import { RequestFailure } from '../../answerOf.ts';
import { useProviderCapabilities } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { useCopyText, useToast } from '../../ui/index.ts';
import type { Tool } from '../../window/index.ts';

/** Copies the address at which a bucket is a website. */
export const copyWebsiteUrl: Tool = {
  id: 'copy-website-url',
  on: 'folder',
  label: 'Copy website URL',
  icon: Globe,
  menu: [2, 6],
  useOffer({ bucketName }) {
    const { isCompatible } = useProviderCapabilities();
    const { isSuccess } = useRead({
      key: ['bucketWebsite', bucketName],
      request: () => api.getBucketWebsite({ bucketName }),
      enabled: !isCompatible,
      staleTime: 5 * 60_000,
    });
    return isSuccess ? {} : undefined;
  },
  useAction() {
    const { push } = useToast();
    const copyText = useCopyText();
    const read = useChange({ request: (bucketName: string) => api.getBucketWebsite({ bucketName }) });
    return async ({ bucketName }) => {
      const title = 'No website endpoint';
      try {
        const { websiteUrl } = await read(bucketName);
        if (websiteUrl)
          return await copyText(websiteUrl, {
            copied: { title: 'Website URL copied', message: websiteUrl },
            failed: { title: 'Copy failed', message: "Couldn't copy to clipboard." },
          });
        push({ title, message: 'Only the provider of this storage knows where its websites are.' });
      } catch (error) {
        if (error instanceof RequestFailure && error.code === noWebsite)
          push({ title, message: 'Static website hosting is not enabled for this bucket.' });
        else push({ variant: 'error', title: 'Copy failed', message: messageOf(error, '') });
      }
    };
  },
};
