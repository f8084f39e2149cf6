/** Leads the driver to a place with the navigation app of their choice. Without somebody who can, nothing offers it. */
export abstract class MapOpener {
  abstract navigate(place: { readonly latitude: number; readonly longitude: number }): Promise<unknown>;
}
