/*
 * Checks the cache behaviors that serve from the site's buckets for two settings, the viewer
 * protocol and compression. It gives one look for each setting, or none at all if no behavior
 * reaches a bucket. Both fixes start from the same configuration and change one setting each, so
 * neither contains the other.
 */
import { behaviorsOf, type Look, originsOf, type Site, withBehaviors } from './site.ts';
import { updateOf } from './updateOf.ts';

/** Whether the bucket's files go to visitors encrypted and compressed. */
export function lookAtDelivery(site: Site): Look[] {
  const { id, config } = site;
  // Behaviors that lead only to other servers are left out, and so the fixes do not touch them
  // either.
  const behaviors = behaviorsOf(config).filter(({ behavior }) => originsOf(site, behavior).length);
  if (!behaviors.length) return [];
  // The other two policies, redirect-to-https and https-only, both keep plain HTTP from being
  // served. These must stay the objects of the configuration itself: withBehaviors finds them by
  // identity, and a copy would be left unchanged.
  const plain = behaviors.filter(({ behavior }) => behavior.ViewerProtocolPolicy === 'allow-all');
  // A missing value counts as off, and the change then shows false as the value before.
  const large = behaviors.filter(({ behavior }) => !behavior.Compress);
  const http = { category: 'viewer-protocol' };
  const compression = { category: 'compression' };
  return [
    plain.length
      ? {
          ...http,
          severity: 'warning',
          title: 'Visitors can come by plain HTTP',
          detail: 'Others on their network can then read and change what they see.',
          fix: updateOf(
            {
              id: 'redirect-to-https',
              title: 'Send visitors on to HTTPS',
              summary: 'Who comes by http:// is sent to the same address with https://.',
            },
            plain.map(({ path }) => ({
              resource: id,
              path: `${path}.ViewerProtocolPolicy`,
              before: 'allow-all',
              after: 'redirect-to-https',
            })),
            withBehaviors(config, plain, { ViewerProtocolPolicy: 'redirect-to-https' }),
          ),
        }
      : {
          ...http,
          severity: 'ok',
          title: 'Visitors come by HTTPS',
          detail: 'Plain HTTP is redirected or refused.',
        },
    large.length
      ? {
          ...compression,
          severity: 'info',
          title: 'Texts are sent uncompressed',
          detail: 'Pages, styles and scripts load faster and cost less when CloudFront compresses them.',
          fix: updateOf(
            {
              id: 'compress',
              title: 'Compress what visitors load',
              summary: 'CloudFront compresses texts for browsers that understand it.',
            },
            large.map(({ path, behavior }) => ({
              resource: id,
              path: `${path}.Compress`,
              before: behavior.Compress ?? false,
              after: true,
            })),
            withBehaviors(config, large, { Compress: true }),
          ),
        }
      : { ...compression, severity: 'ok', title: 'Texts are compressed', detail: 'CloudFront sees to that.' },
  ];
}
