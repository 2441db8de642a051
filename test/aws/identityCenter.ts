import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import http, { type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { AssumeRoleCommand, STSClient } from '@aws-sdk/client-sts';
import { type Decision, PortalSignIn } from './identityCenterSignIn.ts';
import type { LocalAws } from './index.ts';

/** An account that a portal lists for its user, with the roles to choose from. */
export interface PortalAccount {
  accountId: string;
  accountName: string;
  emailAddress: string;
  roles: string[];
}

interface Hold {
  reached: PromiseWithResolvers<void>;
  released: PromiseWithResolvers<void>;
}

/** So short that a test sees a second page. */
const PAGE = 2;

/**
 * IAM Identity Center with its device sign-in and its portals, over real HTTP. The keys that it hands out work at
 * the local AWS. It has a server of its own, as the local AWS shows the token of a portal to nobody.
 */
export class IdentityCenter implements AsyncDisposable {
  /** The accounts of each portal, by its start URL. */
  readonly portals: Record<string, PortalAccount[]>;
  /** Every secret handed out so far, to search a log or a disk for. */
  readonly secrets: string[] = [];
  /** In seconds, for what is handed out from now on. */
  readonly lifetimes: PortalSignIn['lifetimes'] & { roleKeys: number };
  readonly #signIn: PortalSignIn;
  readonly #sts: STSClient;
  readonly #holds = new Map<string, Hold>();
  readonly #server = http.createServer(async (message, response) => {
    const reply = await this.#answer(message, await text(message));
    response.writeHead(reply.status, Object.fromEntries(reply.headers)).end(await reply.text());
  });

  private constructor(aws: LocalAws, portals: Record<string, PortalAccount[]>) {
    const { endpoint, region, credentials } = aws;
    this.portals = portals;
    this.#signIn = new PortalSignIn((startUrl) => startUrl in portals, this.secrets);
    this.lifetimes = Object.assign(this.#signIn.lifetimes, { roleKeys: 3600 });
    this.#sts = new STSClient({ endpoint, region, credentials });
  }

  static async start(aws: LocalAws, portals: Record<string, PortalAccount[]>): Promise<IdentityCenter> {
    const center = new IdentityCenter(aws, portals);
    await once(center.#server.listen(0, '127.0.0.1'), 'listening');
    return center;
  }

  /** Leads AWS SDKs and the AWS CLI here: `{ ...aws.env, ...identityCenter.env }`. */
  get env(): { AWS_ENDPOINT_URL_SSO: string; AWS_ENDPOINT_URL_SSO_OIDC: string } {
    const url = `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
    return { AWS_ENDPOINT_URL_SSO: url, AWS_ENDPOINT_URL_SSO_OIDC: url };
  }

  decide(userCode: string, decision: Decision): void {
    this.#signIn.authorizationOf(userCode).decision = decision;
  }

  /** Tells the next question for this sign-in's token that it comes too soon. */
  slowDown(userCode: string): void {
    this.#signIn.authorizationOf(userCode).slowDown = true;
  }

  /** Ends all sessions of all portals, as an administrator can. */
  endSessions(): void {
    this.#signIn.endSessions();
  }

  /** Does what the next such operation asks for, but holds the answer back: `reached` settles, then `release` it. */
  hold(operation: string): { reached: Promise<void>; release: () => void } {
    const [reached, released] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
    this.#holds.set(operation, { reached, released });
    return { reached: reached.promise, release: released.resolve };
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.#sts.destroy();
    const closed = once(this.#server.close(), 'close');
    this.#server.closeAllConnections();
    await closed;
  }

  async #answer(message: IncomingMessage, body: string): Promise<Response> {
    const { pathname, searchParams: query } = new URL(message.url!, 'http://localhost');
    const portal = this.#signIn.portalOf(String(message.headers['x-amz-sso_bearer_token']));
    const accounts = portal && this.portals[portal];
    const ifSignedIn = (answer: (accounts: PortalAccount[]) => Response | Promise<Response>) =>
      accounts
        ? answer(accounts)
        : refusal(401, 'UnauthorizedException', 'Session token not found or invalid');
    const input = body && JSON.parse(body);
    const operations: Record<string, [name: string, answer: () => Response | Promise<Response>]> = {
      'POST /client/register': ['RegisterClient', () => this.#signIn.registerClient(input)],
      'POST /device_authorization': [
        'StartDeviceAuthorization',
        () => this.#signIn.startDeviceAuthorization(input),
      ],
      'POST /token': ['CreateToken', () => this.#signIn.createToken(input)],
      'GET /assignment/accounts': ['ListAccounts', () => ifSignedIn((all) => listAccounts(all, query))],
      'GET /assignment/roles': ['ListAccountRoles', () => ifSignedIn((all) => listRoles(all, query))],
      'GET /federation/credentials': [
        'GetRoleCredentials',
        () => ifSignedIn((all) => this.#getRoleCredentials(all, query)),
      ],
    };
    const [name = '', answer = () => refusal(404, 'UnknownOperationException', 'Unknown operation')] =
      operations[`${message.method} ${pathname}`] ?? [];
    const hold = this.#holds.get(name);
    this.#holds.delete(name);
    const reply = await answer();
    hold?.reached.resolve();
    await hold?.released.promise;
    return reply;
  }

  async #getRoleCredentials(accounts: PortalAccount[], query: URLSearchParams): Promise<Response> {
    const role = query.get('role_name') ?? '';
    const account = findAccount(accounts, query);
    if (!account?.roles.includes(role)) return refusal(403, 'ForbiddenException', 'No access');
    const { Credentials } = await this.#sts.send(
      new AssumeRoleCommand({
        RoleArn: `arn:aws:iam::${account.accountId}:role/AWSReservedSSO_${role}_0123456789abcdef`,
        RoleSessionName: `user-${randomInt(1e6)}`,
        DurationSeconds: Math.max(900, this.lifetimes.roleKeys),
      }),
    );
    const { AccessKeyId: accessKeyId, SecretAccessKey = '', SessionToken = '' } = Credentials!;
    this.secrets.push(SecretAccessKey, SessionToken);
    const expiration = Date.now() + this.lifetimes.roleKeys * 1000;
    const keys = { accessKeyId, secretAccessKey: SecretAccessKey, sessionToken: SessionToken, expiration };
    return Response.json({ roleCredentials: keys });
  }
}

function listAccounts(accounts: PortalAccount[], query: URLSearchParams): Response {
  const { page, nextToken } = pageOf(accounts, query);
  return Response.json({ accountList: page.map(({ roles, ...account }) => account), nextToken });
}

function listRoles(accounts: PortalAccount[], query: URLSearchParams): Response {
  const account = findAccount(accounts, query);
  if (!account) return refusal(403, 'ForbiddenException', 'No access');
  const { page, nextToken } = pageOf(account.roles, query);
  const { accountId } = account;
  return Response.json({ roleList: page.map((roleName) => ({ roleName, accountId })), nextToken });
}

function findAccount(accounts: PortalAccount[], query: URLSearchParams): PortalAccount | undefined {
  return accounts.find(({ accountId }) => accountId === query.get('account_id'));
}

function pageOf<Item>(items: Item[], query: URLSearchParams): { page: Item[]; nextToken?: string } {
  const start = Number(query.get('next_token') ?? 0);
  const end = start + PAGE;
  return { page: items.slice(start, end), ...(end < items.length && { nextToken: String(end) }) };
}

function refusal(status: number, name: string, message: string): Response {
  return Response.json(
    { message, __type: `com.amazonaws.switchboard.portal#${name}` },
    { status, headers: { 'x-amzn-errortype': name } },
  );
}
