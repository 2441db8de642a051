/*
 * Help text for connections that fail on certificates or need a proxy, treating a private server
 * and AWS separately.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The custom CA bundle applies to one server and not to AWS, which is why the company proxy case
 * has its own section with AWS_CA_BUNDLE. That variable must be set before the start, as a running
 * process does not see later changes to its parent's environment. A proxy with a password goes
 * through HTTPS_PROXY because the app does not store such passwords.
 */
export const tlsAndProxy: DocsPageText = {
  id: 'tls-and-proxy',
  title: 'TLS & Proxy Settings',
  sections: [
    {
      heading: 'A Certificate of Your Own',
      content:
        'Your own server often has a certificate that no browser knows. Choose “TLS & proxy settings” in the command palette, and give Corvane the certificate of the authority that signed it, as a PEM file, under “Custom CA bundle (PEM)”. It then counts for that server only, and never for AWS.',
    },
    {
      heading: 'Self-Signed Certificates',
      content:
        '“Allow self-signed certificate (insecure)” is the last resort. Somebody on the way could then pretend to be your server and read all that you send. Use it for a test on your own desk.',
    },
    {
      heading: "AWS Behind a Company's Proxy",
      content:
        "If your company looks into encrypted traffic, AWS seems to have a wrong certificate. Set AWS_CA_BUNDLE to the company's file before you start Corvane. The dialog shows what it has found there.",
    },
    {
      heading: 'Choosing a Proxy',
      content:
        'Usually the one of your environment is right: HTTPS_PROXY and NO_PROXY. You can also name one yourself, or none. A proxy that wants a password has to stand in HTTPS_PROXY, as Corvane stores no passwords of proxies. Transfers that run notice the change, too.',
    },
  ],
  relatedPages: ['auth-doctor', 's3-compatible-connections'],
};
