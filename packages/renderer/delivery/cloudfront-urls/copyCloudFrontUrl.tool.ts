import { Globe } from 'lucide-react';
import { useState } from 'react';
import { useCopyText, useToast } from '../../ui/index.ts';
import type { Tool } from '../../window/index.ts';
import { useCloudFrontKeyUrls } from './useCloudFrontKeyUrls.ts';

/** Copies the first address at which CloudFront serves an object. */
export const copyCloudFrontUrl: Tool = {
  id: 'object-copy-cloudfront-url',
  on: 'object',
  label: 'Copy CloudFront URL',
  icon: Globe,
  menu: [1, 3],
  useOffer({ bucketName }) {
    const { hasRoutes } = useCloudFrontKeyUrls(bucketName);
    // An entry that came later would move the others of the open menu from under the pointer.
    const [wasKnown] = useState(hasRoutes);
    return wasKnown ? {} : undefined;
  },
  useAction(bucketName) {
    const { push } = useToast();
    const copyText = useCopyText();
    const { urlsFor } = useCloudFrontKeyUrls(bucketName);
    return ({ items: [item] }) => {
      const [first, ...others] = urlsFor(item!.key);
      if (!first)
        return push({
          title: 'No CloudFront URL',
          message: 'No distribution routes this key to the bucket (check origin paths and cache behaviors).',
        });
      const more = others.length > 0 ? ` (${others.length} more in the Inspector)` : '';
      return copyText(first.url, {
        copied: { title: 'CloudFront URL copied', message: `${first.url}${more}` },
        failed: { title: 'Copy failed', message: 'Clipboard access denied.' },
      });
    };
  },
};
