/*
 * Downloads an object of a little over 60 MiB again and again from a local server that misbehaves
 * at random, over plain TCP and over TLS. The server reads raw requests and writes its answers by
 * hand, so that it can break off, refuse, shorten or split them at will. Each round saves to a new
 * folder and must end with exactly the same bytes.
 */
import { randomBytes, randomInt } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, readFileSync } from 'node:fs';
import net from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as turn } from 'node:timers/promises';
import tls from 'node:tls';
import { S3Client } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { makeCertificate } from '../../../../test/support/certificates.ts';
import { downloadObjectResumable } from './downloadObjectResumable.ts';
import { md5 } from './testStorage.ts';

const content = randomBytes(60 * 2 ** 20 + 17);
test.each(['http', 'https'])(
  '%s',
  async (protocol) => {
    const certificate = makeCertificate({ name: 'storage', hosts: ['localhost'] });
    let requests = 0;
    const serve = async (socket: net.Socket) => {
      socket.on('error', () => {});
      let text = '';
      for await (const chunk of socket) {
        text += chunk;
        if (!text.includes('\r\n\r\n')) continue;
        // A request without a range header would throw here. The last position in the header is
        // inclusive: bytes=0-99 becomes start 0 and end 100, and an open end means the rest of the
        // content.
        const [, a, b] = /range: bytes=(\d+)-(\d*)/i.exec(text)!;
        text = '';
        requests++;
        const start = Number(a),
          end = b ? Number(b) + 1 : content.length;
        // Of twenty equally likely numbers, 0 cuts the connection without an answer, 1 refuses
        // with a 503, 2 closes after a whole answer and 3 ends it early. The others answer in full
        // and keep the connection.
        const dice = randomInt(20);
        if (dice === 0) {
          socket.destroy();
          return;
        }
        if (dice === 1) {
          socket.write('HTTP/1.1 503 Slow Down\r\ncontent-length: 0\r\n\r\n');
          continue;
        }
        const closes = dice === 2;
        // At least one byte is missing for 3, while the head still announces the full length.
        const body = content.subarray(start, dice === 3 ? start + randomInt(end - start) : end);
        const head = `${dice % 2 ? 'HTTP/1.1 100 Continue\r\n\r\n' : ''}HTTP/1.1 206 OK\r\nETag: "${md5(content)}"\r\n${closes ? 'Connection: close\r\n' : ''}Content-length:${end - start}\r\ncontent-range: bytes ${start}-${end - 1}/${content.length}\r\n\r\n`;
        const all = Buffer.concat([Buffer.from(head), body]);
        for (let at = 0; at < all.length; ) {
          // Tiny pieces at the beginning split the head in arbitrary places, also within a line;
          // later ones are larger.
          const size = at < 2000 ? randomInt(1, 200) : randomInt(1, 300_000);
          socket.write(all.subarray(at, at + size));
          at += size;
          if (randomInt(3) === 0) await turn();
        }
        if (closes || dice === 3) {
          socket.end();
          return;
        }
      }
    };
    const server =
      protocol === 'https'
        ? tls.createServer({ cert: certificate.cert, key: certificate.key }, serve)
        : net.createServer(serve);
    await once(server.listen(0, 'localhost'), 'listening');
    const client = new S3Client({
      endpoint: `${protocol}://localhost:${(server.address() as net.AddressInfo).port}`,
      region: 'us-east-1',
      credentials: { accessKeyId: 'a', secretAccessKey: 'b' },
      forcePathStyle: true,
    });
    for (let round = 0; round < 12; round++) {
      const finalPath = join(mkdtempSync(join(tmpdir(), 'scratch-')), 'f');
      const result = await downloadObjectResumable(
        { bucket: 'b', key: 'f', size: content.length, eTag: `"${md5(content)}"`, finalPath },
        {
          send: (c, o) => client.send(c, o),
          networkOptions: { sources: [], extraCa: [certificate.cert] },
          maxAttempts: 10,
          // Repeated attempts follow at once, so that many failures fit into the time limit.
          sleep: async () => {},
        },
      );
      expect(readFileSync(finalPath).equals(content)).toBe(true);
      // The request count goes on over all rounds of a protocol.
      process.stderr.write(`${protocol} ${round} ${JSON.stringify(result)} ${requests} ${Math.round(performance.now())}\n`);
    }
    server.close();
  },
  200_000,
);
