export interface Area {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** The bounds of a window, made smaller and moved as far as it takes for the whole window to be on the screen. */
export function fitOnScreen(
  { left = 0, top = 0, ...size }: Partial<Area> & Pick<Area, 'width' | 'height'>,
  screen: Area | undefined,
): Partial<Area> {
  if (!screen) return { width: size.width, height: size.height };
  const width = Math.min(size.width, screen.width);
  const height = Math.min(size.height, screen.height);
  return {
    left: Math.max(screen.left, Math.min(left, screen.left + screen.width - width)),
    top: Math.max(screen.top, Math.min(top, screen.top + screen.height - height)),
    width,
    height,
  };
}
