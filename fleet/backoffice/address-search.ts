/*
 * Answers address searches from a fixed list of places, by text, by position or by an ID given out
 * earlier. Each verb picks places from that list and turns them into reply fields with the same
 * helper, so a result of one verb can be passed to another.
 */
import { places, type Place } from '../data/places.ts';
import { Refusal } from '../refusal.ts';
import { asNumber, asText, type Fields } from '../values.ts';
import { codeAlone, type Service } from './service.ts';

/** Finds the places of the demo town. */
export const addressSearch: Service = {
  unknownVerb: new Refusal(1),
  badRequest: new Refusal(3),
  noSession: { access: true },
  results: codeAlone,
  verbs: {
    match: ({ body }) => {
      // "12, AB4 2LL" finds house number 12 of that postcode.
      const words = asText(body['match'])
        .toLowerCase()
        .split(/[\s,]+/);
      // Each word may stand anywhere in the address or postcode, in any order. Empty text gives
      // one empty word, which fits everything, so the first 20 places come back unless `max` says
      // otherwise.
      const results = places
        .filter((place) => words.every((word) => nameOf(place).toLowerCase().includes(word)))
        .slice(0, asNumber(body['max']) ?? 20)
        .map(describe);
      return { count: results.length, results };
    },
    location: ({ body }) => {
      const latitude = asNumber(body['latitude']) ?? 0;
      const longitude = asNumber(body['longitude']) ?? 0;
      // Treats degrees as a flat plane, which gives an order of nearness but no distance in
      // metres.
      const distance = (place: Place): number =>
        Math.hypot(place.latitude - latitude, place.longitude - longitude);
      // The five nearest come back however far away they are. `toSorted` leaves the shared list in
      // its order, on which the IDs depend.
      const match = places.toSorted((one, other) => distance(one) - distance(other)).slice(0, 5);
      return { count: match.length, match: match.map(describe) };
    },
    locate: ({ body }) => {
      // Either the ID fits, or the postcode is equal and the given address contains the stored
      // one, as a longer address with the town would.
      const place = places.find(
        (candidate, index) =>
          `place-${index}` === body['googlePlaceId'] ||
          (candidate.postcode === body['postcode'] &&
            asText(body['address']).toLowerCase().includes(candidate.address.toLowerCase())),
      );
      return { results: place ? [describe(place)] : [] };
    },
  },
};

const nameOf = (place: Place): string => `${place.address} ${place.postcode}`;

/**
 * The ID is the position in the list, so the place has to be the listed object itself: the fourth
 * one is `place-3`, which `locate` compares with.
 */
function describe(place: Place): Fields {
  return {
    address: place.address,
    postcode: place.postcode,
    latitude: place.latitude,
    longitude: place.longitude,
    class: place.address.startsWith('Airport') ? 1 : 0,
    googlePlaceId: `place-${places.indexOf(place)}`,
  };
}
