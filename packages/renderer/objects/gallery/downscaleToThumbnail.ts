import { toDataUrl } from '../preview/toDataUrl.ts';

/** Of the longer side, in pixels. */
const THUMBNAIL_MAX_SIDE = 256;
/** What is small already is kept as it is when its data URL is no longer than this. */
const THUMBNAIL_PASSTHROUGH_MAX_BYTES = 48 * 1024;
const SVG_THUMBNAIL_MAX_BYTES = 64 * 1024;

/** A small picture as a data URL, or why there is none. */
export type Thumbnail = { src: string } | { reason: string };

/** How pictures are read and drawn. */
interface ImageCodec {
  /** Fails when the content is no picture. A large one may come smaller than it is, but never smaller than its thumbnail. */
  decode(content: Blob): Promise<ImageBitmap>;
  createCanvas(width: number, height: number): OffscreenCanvas;
}

/** Makes a picture so small that thousands can be kept. Drawings (SVG) are not read here, only ever shown as images. */
export function downscaleToThumbnail(
  content: Blob,
  codec: ImageCodec = defaultImageCodec,
): Promise<Thumbnail> {
  return downscale(content, codec).catch(() => ({ reason: "Couldn't draw a thumbnail" }));
}

async function downscale(content: Blob, codec: ImageCodec): Promise<Thumbnail> {
  if (content.type === 'image/svg+xml')
    return dataUrlLength(content) <= SVG_THUMBNAIL_MAX_BYTES
      ? { src: await toDataUrl(content) }
      : { reason: 'SVG too large for a thumbnail' };

  const picture = await codec.decode(content).catch(() => undefined);
  if (!picture) return { reason: "Couldn't decode this image" };
  const { width, height } = picture;
  const scale = Math.min(1, THUMBNAIL_MAX_SIDE / Math.max(width, height));
  try {
    if (scale === 1 && dataUrlLength(content) <= THUMBNAIL_PASSTHROUGH_MAX_BYTES)
      return { src: await toDataUrl(content) };
    const side = (pixels: number) => Math.max(1, Math.round(pixels * scale));
    const canvas = codec.createCanvas(side(width), side(height));
    return { src: await toDataUrl(await draw(picture, canvas)) };
  } finally {
    picture.close();
  }
}

/** Draws a picture as WebP or, where that cannot be written, as JPEG, which knows no transparency. */
async function draw(picture: ImageBitmap, canvas: OffscreenCanvas): Promise<Blob> {
  const { width, height } = canvas;
  const drawing = canvas.getContext('2d')!;
  drawing.imageSmoothingQuality = 'high';
  drawing.drawImage(picture, 0, 0, width, height);
  const webp = await canvas.convertToBlob({ type: 'image/webp', quality: 0.8 });
  if (webp.type === 'image/webp') return webp;
  drawing.globalCompositeOperation = 'destination-over';
  drawing.fillStyle = 'white';
  drawing.fillRect(0, 0, width, height);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.82 });
}

const defaultImageCodec: ImageCodec = {
  async decode(content) {
    const [first, second] = new Uint8Array(await content.slice(0, 2).arrayBuffer());
    return first === 0xff && second === 0xd8 ? decodeJpeg(content) : createImageBitmap(content);
  },
  createCanvas: (width, height) => new OffscreenCanvas(width, height),
};

/** Reads a camera's picture at an eighth of its size, which takes a fifth of the time and little memory. */
async function decodeJpeg(content: Blob): Promise<ImageBitmap> {
  const decoder = new ImageDecoder({
    type: 'image/jpeg',
    data: await content.arrayBuffer(),
    desiredWidth: 2 * THUMBNAIL_MAX_SIDE,
    desiredHeight: 2 * THUMBNAIL_MAX_SIDE,
  });
  const { image } = await decoder.decode();
  const picture = await createImageBitmap(image);
  image.close();
  decoder.close();
  return picture;
}

/** How long the content's data URL is. */
function dataUrlLength({ type, size }: Blob): number {
  return `data:${type};base64,`.length + 4 * Math.ceil(size / 3);
}
