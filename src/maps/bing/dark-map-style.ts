const road = (strokeColor: string) => ({ strokeColor, fillColor: '#000000' });

/** The control's own words for a map that does not dazzle at night. */
export const BingDarkMapStyle = {
  version: '1.0',
  settings: { landColor: '#0B334D' },
  elements: {
    mapElement: { labelColor: '#FFFFFF', labelOutlineColor: '#000000' },
    political: { borderStrokeColor: '#144B53', borderOutlineColor: '#00000000' },
    point: { iconColor: '#0C4152', fillColor: '#000000', strokeColor: '#0C4152' },
    transportation: road('#000000'),
    highway: road('#158399'),
    controlledAccessHighway: road('#158399'),
    arterialRoad: road('#157399'),
    majorRoad: road('#157399'),
    railway: road('#146474'),
    structure: { fillColor: '#115166' },
    water: { fillColor: '#021019' },
    area: { fillColor: '#115166' },
  },
};
