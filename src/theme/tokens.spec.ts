import tokens from './tokens.css' with { loader: 'text' };

/** The colours of `tokens.css` by day and by night. */
const [day, night] = tokens
  .split('color-scheme:')
  .slice(1)
  .map((block) =>
    Object.fromEntries(Array.from(block.matchAll(/(--[\w-]+): (#\w{6})/g), ([, ...token]) => token)),
  );

function luminance(colour: string): number {
  const [red, green, blue] = [1, 3, 5]
    .map((start) => parseInt(colour.slice(start, start + 2), 16) / 255)
    .map((part) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4));
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(one: string, other: string): number {
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

it('show at night where a sheet ends and the dimmed page begins', () => {
  for (const surface of ['--app-surface', '--app-page']) {
    expect(contrast(night['--app-edge'], night[surface])).toBeGreaterThanOrEqual(3);
  }
});

describe.each([
  ['day', day],
  ['night', { ...day, ...night }],
])('the colours by %s', (_, colours) => {
  const surfaces = ['--app-page', '--app-surface', '--app-sunken'];
  const named = ['primary', 'secondary', 'danger', 'warning', 'medium'].map((name) => `--ion-color-${name}`);
  const charts = ['total', 'account', 'card', 'cash', 'average'].map((name) => `--app-chart-${name}`);

  it.each([
    ...surfaces.flatMap((surface) => [
      ['--app-text', surface, 7],
      ['--app-muted', surface, 7],
      ['--ion-color-primary', surface, 4.5],
      ['--ion-color-danger', surface, 4.5],
      ['--app-outline', surface, 3],
      ...charts.map((colour) => [colour, surface, 3]),
    ]),
    ...named.map((colour) => [`${colour}-contrast`, colour, 7]),
    ['--app-on-band', '--app-band', 7],
    ['--app-on-band', '--app-danger-band', 7],
    ['--app-text', '--app-warning-band', 7],
    ['--app-on-notice', '--app-notice', 7],
    ['--ion-color-danger', '--app-danger-surface', 4.5],
  ] as [string, string, number][])('%s stands out from %s', (text, ground, least) => {
    expect(contrast(colours[text], colours[ground])).toBeGreaterThanOrEqual(least);
  });

  it('give Ionic the same colours in its other notation', () => {
    for (const colour of [...named, ...named.map((name) => `${name}-contrast`)]) {
      const parts = [1, 3, 5].map((start) => parseInt(colours[colour].slice(start, start + 2), 16));
      expect(tokens).toContain(`${colour}-rgb: ${parts.join(', ')};`);
    }
  });
});
