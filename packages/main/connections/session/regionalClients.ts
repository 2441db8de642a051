import { type AwsClient, closeWhenIdle } from './closeWhenIdle.ts';

/** The clients of one AWS service, one for each Region. */
export class RegionalClients<Client extends AwsClient> {
  readonly #create: (region: string) => Client;
  readonly #clients = new Map<string, { client: Client; close: () => void }>();

  constructor(create: (region: string) => Client) {
    this.#create = create;
  }

  get(region: string): Client {
    const known = this.#clients.get(region);
    if (known) return known.client;
    const client = this.#create(region);
    this.#clients.set(region, { client, close: closeWhenIdle(client) });
    return client;
  }

  /** Forgets all clients. What runs on them may end, then their connections are closed. */
  clear(): void {
    for (const { close } of this.#clients.values()) close();
    this.#clients.clear();
  }
}
