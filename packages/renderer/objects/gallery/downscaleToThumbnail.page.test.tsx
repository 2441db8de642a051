/*
 * Draws pictures, has thumbnails made of them, and decodes the results to compare type, size and
 * colours. Most go through downscaleInBackground and thus a real worker; the last test calls
 * downscaleToThumbnail itself with a decoder and a canvas of its own, to act as a browser that
 * can't write WebP. The two halves of a drawn photo differ in colour, so that two pixels tell
 * whether it was turned.
 */
import { expect, test } from 'vitest';
import { downscaleInBackground } from './downscaleInBackground.ts';
import { downscaleToThumbnail, type Thumbnail } from './downscaleToThumbnail.ts';

/** A picture, red at its left, blue at its right. A heavy one has a large file. */
async function drawPicture(width: number, height: number, type: string, isHeavy = false): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const drawing = canvas.getContext('2d')!;
  drawing.fillStyle = 'red';
  drawing.fillRect(0, 0, width / 2, height);
  drawing.fillStyle = 'blue';
  drawing.fillRect(width / 2, 0, width / 2, height);
  // Coloured dots on every second pixel of every second row compress badly, which gives a large
  // file at few pixels. A light picture leaves the loop at once.
  for (let x = 0; isHeavy && x < width; x += 2)
    for (let y = 0; y < height; y += 2) {
      drawing.fillStyle = `rgb(${(x * 7919 + y * 104729) % 256} 0 ${(x * 31 + y * 17) % 256})`;
      drawing.fillRect(x, y, 1, 1);
    }
  return canvas.convertToBlob({ type, quality: 1 });
}

/** What a thumbnail shows: its type, its size and the colours at its lower left and its upper right. */
async function look(thumbnail: Thumbnail) {
  // A result that has only a reason has no src; decode then rejects and the test fails.
  const { src } = thumbnail as { src: string };
  const image = new Image();
  image.src = src;
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  const drawing = new OffscreenCanvas(width, height).getContext('2d')!;
  drawing.drawImage(image, 0, 0);
  // Lossy formats shift the colours a little, so only the stronger of red and blue counts, not the
  // exact value.
  const colourAt = (x: number, y: number) => {
    const [red = 0, , blue = 0] = drawing.getImageData(x, y, 1, 1).data;
    return red > blue ? 'red' : 'blue';
  };
  // The src is a data URL, whose type stands between 'data:' and the first semicolon.
  return [src.slice(5, src.indexOf(';')), width, height, colourAt(2, height - 2), colourAt(width - 2, 2)];
}

/** A camera that is held upright says so in the picture: it is to be turned by a quarter, to the right. */
async function turn(jpeg: Blob): Promise<Blob> {
  const orientation = [
    0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0,
  ];
  const exif = [0xff, 0xe1, 0, 8 + orientation.length, 0x45, 0x78, 0x69, 0x66, 0, 0, ...orientation];
  return new Blob([jpeg.slice(0, 2), new Uint8Array(exif), jpeg.slice(2)], { type: jpeg.type });
}

// The longer side of a large picture becomes 256, so 2400 by 1200 gives 256 by 128. The last two
// rows differ only in the weight of the file: the heavy one is written anew as WebP at its own
// size, the light one is kept.
test.each([
  ['a large photo', 2400, 1200, 'image/jpeg', false, ['image/webp', 256, 128]],
  ['a large drawing', 300, 600, 'image/png', false, ['image/webp', 128, 256]],
  ['a small picture with a heavy file', 200, 150, 'image/png', true, ['image/webp', 200, 150]],
  ['a small picture, which stays as it is', 200, 150, 'image/png', false, ['image/png', 200, 150]],
])('makes a thumbnail of %s', async (_, width, height, type, isHeavy, expected) => {
  const thumbnail = await downscaleInBackground(await drawPicture(width, height, type, isHeavy));
  expect(await look(thumbnail)).toEqual([...expected, 'red', 'blue']);
});

test('turns a photo as its camera was held', async () => {
  const upright = await turn(await drawPicture(2400, 1200, 'image/jpeg'));
  // Turning to the right brings the left side to the top, so red lies above blue: the lower left
  // is blue and the upper right red. A turn to the left would give the opposite colours at the
  // same size.
  expect(await look(await downscaleInBackground(upright))).toEqual(['image/webp', 128, 256, 'blue', 'red']);
});

test('keeps a small SVG unread, and says why there is no thumbnail', async () => {
  const svg = (length: number) => new Blob(['<svg>'.padEnd(length)], { type: 'image/svg+xml' });
  // All three are asked for at once, so this also shows that each answer reaches the one who
  // asked.
  const [small, large, broken] = await Promise.all(
    [svg(40_000), svg(50_000), new Blob(['GIF?'], { type: 'image/gif' })].map(downscaleInBackground),
  );
  expect(small).toEqual({ src: expect.stringMatching(/^data:image\/svg\+xml;base64,PHN2Zz4/) });
  expect(large).toEqual({ reason: 'SVG too large for a thumbnail' });
  expect(broken).toEqual({ reason: "Couldn't decode this image" });
});

test('without WebP, writes a JPEG with white behind what is transparent', async () => {
  const transparent = new OffscreenCanvas(400, 400);
  // Nothing is drawn, but a canvas without a context can't be converted to a blob.
  transparent.getContext('2d');
  const thumbnail = await downscaleToThumbnail(await transparent.convertToBlob(), {
    decode: (content) => createImageBitmap(content),
    createCanvas(width, height) {
      const canvas = new OffscreenCanvas(width, height);
      // Kept before the method is replaced, and bound because it needs its canvas.
      const convert = canvas.convertToBlob.bind(canvas);
      // Empty options give a PNG, which is also what a browser writes for a type it doesn't know.
      // Requests for other types pass unchanged, so the JPEG is a real one.
      canvas.convertToBlob = (options) => convert(options?.type === 'image/webp' ? {} : options);
      return canvas;
    },
  });
  const picture = new Image();
  picture.src = (thumbnail as { src: string }).src;
  await picture.decode();
  const drawing = new OffscreenCanvas(1, 1).getContext('2d')!;
  drawing.drawImage(picture, 0, 0);
  const colour = [...drawing.getImageData(0, 0, 1, 1).data];
  expect([picture.src.slice(0, 15), colour]).toEqual(['data:image/jpeg', [255, 255, 255, 255]]);
});
