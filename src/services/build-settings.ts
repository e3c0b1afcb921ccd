/** What a build of the product fixes. Hosts are host and port, without a scheme. */
export const buildSettings = {
  productName: 'Solvane Reader',
  /** The maker's web host. */
  homeHost: 'localhost:8100',
  /** Catalogue, module files, reader API and relay. */
  cloudHost: 'localhost:8100',
  /** The web edition. */
  readerHost: 'localhost:8100',
};
