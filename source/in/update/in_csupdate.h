// The dated updates that bring stored configurations of older releases to the present form. Module cs calls them in
// the order of their dates, while they are started. Each acts only when the configuration records an older version of
// this module than the one named here, or none, and then records that version.
#pragma once
#include "pb/object/pb_object.h"

struct CsUpdate;

extern "C" {
// 3.0: a stack's "disableReverseDnsLookup" moves into its DNS options.
void in___Csupdate20130104Startup();
void in___Csupdate20130104Shutdown();
void in___Csupdate20130104Func(PbObj* userData, Ref<CsUpdate>* update);

// 8.0: the stack of the access tool is bound to loopback by a flag, not by an interface.
void in___Csupdate20171013Startup();
void in___Csupdate20171013Shutdown();
void in___Csupdate20171013Func(PbObj* userData, Ref<CsUpdate>* update);

// 9.0: a TLS stack's "rsaPrivateKey" becomes "privateKey".
void in___Csupdate20180703Startup();
void in___Csupdate20180703Shutdown();
void in___Csupdate20180703Func(PbObj* userData, Ref<CsUpdate>* update);

// 11.0: filter entries get flags.
void in___Csupdate20190306Startup();
void in___Csupdate20190306Shutdown();
void in___Csupdate20190306Func(PbObj* userData, Ref<CsUpdate>* update);

// 12.0: the flags of a TLS stack that concern certificates become "certificateFlags".
void in___Csupdate20200204Startup();
void in___Csupdate20200204Shutdown();
void in___Csupdate20200204Func(PbObj* userData, Ref<CsUpdate>* update);

// 13.0: a stack's address with matching bits becomes a network, and each interface in the module's information gets a
// state.
void in___Csupdate20200219Startup();
void in___Csupdate20200219Shutdown();
void in___Csupdate20200219Func(PbObj* userData, Ref<CsUpdate>* update);
}
