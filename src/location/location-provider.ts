/** The app's one source of positions, by what it is to everybody else. */
export { GeoLocationWrapper as LocationProvider, LocationEventFilter } from './geo-location-wrapper';
