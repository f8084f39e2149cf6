interface MapsProvider {
  readonly googleMapsApiKey: string;
  readonly googleMapUrl: string;
}

const look =
  'initialDarkMode=false&showBubblesOnStartup=false&hideStreetViewControl=true&disableDefaultUI=true&hideHoverableToolbar=true';

/** Where the embedded map page is. Nothing unless the fleet names both a web address and a key. */
export function mapFrameAddress({ googleMapsApiKey, googleMapUrl }: MapsProvider): URL | undefined {
  const page = googleMapUrl.replace('{version}', '1');
  return googleMapsApiKey && URL.canParse(page) && /^https?:$/.test(new URL(page).protocol)
    ? new URL(`${page}?apiKey=${googleMapsApiKey}&${look}`)
    : undefined;
}
