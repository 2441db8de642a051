import { SSOClient } from '@aws-sdk/client-sso';
import { SSOOIDCClient } from '@aws-sdk/client-sso-oidc';
import { NodeHttpHandler } from '@smithy/node-http-handler';
import type { NetworkSettings } from '../../connections/index.ts';

const timeouts = { requestTimeout: 30_000, throwOnRequestTimeout: true, connectionTimeout: 10_000 };

/**
 * Makes clients for the two services behind the portals. They share their connections, so they cost nothing and
 * must not be closed.
 */
export class PortalClients {
  readonly #network: Pick<NetworkSettings, 'cachedAwsRequestHandler'>;
  readonly #plainHandler = new NodeHttpHandler(timeouts);

  constructor(network: Pick<NetworkSettings, 'cachedAwsRequestHandler'>) {
    this.#network = network;
  }

  /** Lists accounts and roles and hands out the keys of a role. */
  portal(region: string): SSOClient {
    return new SSOClient({ region, requestHandler: this.requestHandler });
  }

  /** Hands out the tokens of a portal. */
  signIn(region: string): SSOOIDCClient {
    return new SSOOIDCClient({ region, requestHandler: this.requestHandler });
  }

  /** For clients of other services that take part in the sign-in. */
  get requestHandler(): NodeHttpHandler {
    return this.#network.cachedAwsRequestHandler('sso', {}, timeouts) ?? this.#plainHandler;
  }
}
