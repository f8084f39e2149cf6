import { joinedPath } from './joined-path';

const leg = (...latitudes: number[]) => ({
  distance: 0,
  duration: 0,
  path: latitudes.map((latitude) => ({ latitude, longitude: 0 })),
});

it.each([
  ['once where one leg begins at the end of the other', [leg(1, 2), leg(2, 3)], [1, 2, 3]],
  ['twice where they are a street apart', [leg(1, 2), leg(2.0001, 3)], [1, 2, 2.0001, 3]],
])('takes the point between two legs %s', (_, legs, expected) => {
  expect(joinedPath(legs).map(({ latitude }) => latitude)).toEqual(expected);
});
