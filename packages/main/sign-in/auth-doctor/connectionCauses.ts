/*
 * Turns the words of a failed connection into a cause and one remedy for the user. They run
 * through an ordered table, and the first row that matches builds its sentences from the Way.
 * Several rows split on awsRegion: for AWS the remedy lies on the user's side or in the network,
 * while for a compatible server it can also lie in the server or its endpoint. Without a match the
 * result is undefined, and the caller decides what to say.
 */
import { partition } from '@aws-sdk/core/client';
import { type Cause, findCause, type KnownCauses, networkDialog } from './cause.ts';

/** A way to a server that does not work. */
export interface Way {
  /** As the user is to read it. */
  server: string;
  /** The AWS Region of the server; none for a compatible server. */
  awsRegion?: string | undefined;
  /** The proxy on the way, as it may be shown. */
  proxy?: string | undefined;
}

/**
 * The order matters, as one message can match several rows. “The certificate of the server is not
 * trusted: certificate has expired” also fits the broad row on trust, so the rows on dates and
 * names stand before that. “The server cannot be reached: getaddrinfo ENOTFOUND nas.local” also
 * fits “cannot be reached”, so the row on missing answers comes after those on names and refusals.
 * No pattern may carry the g flag: exec would then start at the place where the last match ended,
 * and miss words from one call to the next.
 */
const causes: KnownCauses<Way> = [
  [
    /Proxy Authentication/,
    ({ proxy = 'The proxy' }) => ({
      summary: `${proxy} asks for a user name and a password.`,
      fix: 'Set the environment variable HTTPS_PROXY to the address of the proxy with both in it, and start Corvane again.',
    }),
  ],
  [
    /PROXY_TUNNEL|proxy tunnel|establish tunnel/,
    ({ proxy = 'The proxy', server }) => ({
      summary: `${proxy} does not let Corvane through to ${server}.`,
      fix: `Ask whoever runs the proxy to allow connections to ${server}.`,
    }),
  ],
  [
    /CERT_NOT_YET_VALID|certificate is not yet valid/,
    () => ({
      summary: 'By the clock of this computer, the server’s certificate is not valid yet.',
      fix: 'Set the date and time of this computer.',
    }),
  ],
  [
    /CERT_HAS_EXPIRED|certificate has expired/,
    ({ server, awsRegion }) => ({
      summary: `By the clock of this computer, the certificate of ${server} has expired.`,
      fix: awsRegion ? 'Set the date and time of this computer.' : 'Renew the certificate on the server.',
    }),
  ],
  [
    /ALTNAME_INVALID|does not match certificate's altnames/,
    ({ server, awsRegion }) => ({
      summary: `The certificate that ${server} shows was made for other names.`,
      fix: awsRegion
        ? 'Try another network: this one leads to a server that is not AWS.'
        : 'Connect with a name that the certificate was made for.',
    }),
  ],
  [
    /SELF_SIGNED|self-signed certificate|UNABLE_TO_|unable to (verify|get)|certificate .*not trusted/i,
    ({ server, awsRegion }) =>
      awsRegion
        ? {
            summary: `Something on the way, such as a company’s proxy or a virus scanner, shows a certificate of its own in place of that of AWS.`,
            fix: 'Ask whoever runs it for its CA certificate, and start Corvane with the environment variable AWS_CA_BUNDLE set to that file.',
          }
        : {
            summary: `The certificate of ${server} comes from an authority that this computer does not trust.`,
            fix: `Choose the CA certificate of the server under ${networkDialog}.`,
          },
  ],
  [
    /EPROTO|wrong version number|does not speak HTTPS/,
    ({ server }) => ({
      summary: `${capitalized(server)} does not speak HTTPS at this port.`,
      fix: 'Connect with the port for HTTPS.',
    }),
  ],
  [
    /ENOTFOUND|EAI_AGAIN/,
    ({ server, awsRegion }) => {
      // Without a Region the host comes from an endpoint that was entered, so its spelling is the
      // first suspect.
      if (!awsRegion) {
        return {
          summary: `The name of ${server} cannot be found.`,
          fix: 'Check the spelling of the endpoint. A name inside a company needs its network or VPN.',
        };
      }
      // The partition data carries a description only for a Region that it lists. One that merely
      // has the right form, such as us-east-9, gets the general values of its partition without a
      // description, so the Region is blamed. For a listed one such as eu-central-1 the network
      // is.
      return 'description' in partition(awsRegion)
        ? {
            summary: 'This computer seems to be offline: it does not find the server.',
            fix: 'Connect it to the internet.',
          }
        : {
            summary: `AWS does not seem to have a Region “${awsRegion}”.`,
            fix: 'Correct the Region.',
          };
    },
  ],
  [
    /ECONNREFUSED/,
    ({ server, awsRegion }) => ({
      summary: `${capitalized(server)} refuses the connection.`,
      fix: awsRegion
        ? `Ask whoever runs your network to allow connections to ${server}.`
        : 'Check that the server runs, and that the port of the endpoint is right.',
    }),
  ],
  [
    /ETIMEDOUT|ENETUNREACH|EHOST|ENETDOWN|EADDRNOTAVAIL|TimeoutError|timed out|(not answer|not be reached) within|cannot be reached/,
    ({ server, proxy }) =>
      proxy
        ? {
            summary: `${proxy} brings no answer from ${server}.`,
            fix: `Correct it, or turn it off, under ${networkDialog}.`,
          }
        : {
            summary: `There is no answer from ${server}.`,
            fix: `Check the network of this computer: a VPN may be missing, or a firewall may block ${server}.`,
          },
  ],
  [
    /ECONNRESET|EPIPE|socket hang up|broke off/,
    ({ server }) => ({
      summary: `The connection to ${server} breaks off.`,
      fix: `Ask whoever runs your network whether a firewall blocks ${server}.`,
    }),
  ],
];

/** Why there is no way to a server, by what the attempt has said. */
export function findConnectionCause(words: string, way: Way): Cause | undefined {
  return findCause(causes, words, way);
}

/**
 * Only the leading article gets a capital: “the server” becomes “The server”, while a host such as
 * nas.local:9000 stays as it is spelled.
 */
function capitalized(text: string): string {
  return text.replace(/^the /, 'The ');
}
