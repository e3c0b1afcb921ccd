/** What a build of the product fixes. Hosts are host and port, without a scheme. */
export const buildSettings = {
  productName: 'Solvane Reader',
  /** The maker's web host. */
  homeHost: 'localhost:8100',
  /** Catalogue, module files, reader API and relay. */
  cloudHost: 'localhost:8100',
  /** The web edition. */
  readerHost: 'localhost:8100',
  /** Packages of the apps, and help with installing them; reached from the web edition over https. */
  downloadsHost: 'localhost:8100',
  knowledgeBaseHost: 'localhost:8100',
  /** Shown beside the help form when there is one. */
  supportEmail: '',
  /** 32 digits that the relay knows as well: only this product's apps can present there. */
  relaySalt: '00000000000000000000000000000000',
  /** What a hub on the local network asks of the programs that connect to it. */
  communicatorToken: '',
};
