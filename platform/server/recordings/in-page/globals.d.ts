declare const Mediabunny: typeof import('mediabunny')
declare const rrweb: typeof import('rrweb')
