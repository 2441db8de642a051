import http, { type ClientRequest, type IncomingMessage } from 'node:http';
import https from 'node:https';
import { Writable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { parentPort, workerData } from 'node:worker_threads';
import type { SignedRequest } from '../../../transfers/index.ts';
import type { FromRelayThread, Relay, RelayThreadData, ToRelayThread } from './messages.ts';

// Sends parts of objects from one server to another. It never fails: then there is just no answer.

/** In milliseconds. A connection on which nothing moves for longer is given up. */
const longestStandstill = 60_000;

const { sourceCa, destinationCa } = workerData as RelayThreadData;
const source = agentsFor(sourceCa);
const destination = agentsFor(destinationCa);

parentPort!.on('message', async ({ id, relay }: ToRelayThread) => {
  const eTag = await sendOn(relay).catch(() => undefined);
  parentPort!.postMessage({ id, eTag } satisfies FromRelayThread);
});

async function sendOn({ get, put, eTag, length }: Relay): Promise<string | undefined> {
  const content = await answerTo(request(get, source).end());
  const isWanted = content.headers.etag === eTag && Number(content.headers['content-length']) === length;
  if (content.statusCode !== 206 || !isWanted) {
    content.destroy();
    return undefined;
  }
  const sending = request(put, destination);
  const [answer] = await Promise.all([answerTo(sending), pipeline(content, intoRequest(sending))]);
  answer.resume();
  return answer.statusCode === 200 ? answer.headers.etag : undefined;
}

/** Frees what was sent at once: it would take up a lot of memory until the next time that this is cleared of garbage. */
function intoRequest(sending: ClientRequest): Writable {
  return new Writable({
    write(chunk: Buffer<ArrayBuffer>, _encoding, done) {
      sending.write(chunk, (error) => {
        chunk.buffer.transfer(0);
        done(error);
      });
    },
    final: (done) => void sending.end(done),
    destroy(error, done) {
      if (error) sending.destroy();
      done(error);
    },
  });
}

function answerTo(sent: ClientRequest): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => sent.on('response', resolve).on('error', reject));
}

function request(
  { protocol, ...options }: SignedRequest,
  agents: ReturnType<typeof agentsFor>,
): ClientRequest {
  const sent =
    protocol === 'https:'
      ? https.request({ ...options, agent: agents.https })
      : http.request({ ...options, agent: agents.http });
  return sent.setTimeout(longestStandstill, () => sent.destroy());
}

function agentsFor(ca: string[]) {
  return {
    http: new http.Agent({ keepAlive: true }),
    // What the user trusts need not be signed by itself: it may be a server's own certificate, for example.
    https: new https.Agent({ keepAlive: true, ca, allowPartialTrustChain: true }),
  };
}
