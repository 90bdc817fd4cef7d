/*
 * Gives names to the numbers that go into requests to the broker's service and come out of its
 * answers. The enums are unscoped, so their names must differ throughout the namespace, while
 * values may recur: 804 is both UserLevel and NewPasswordField.
 */
#pragma once

// The numbers of the broker's service. A field's meaning depends on the function.

namespace broker
{

constexpr int JobKind = 2;

enum Function { UserLevel = 804, ProductInfo = 4258, SignUp = 4280, ChangePassword = 4282, Authenticate = 4284, Diagnosis = 4286 };

enum RequestField {
    UserIdField = 801,
    PasswordField = 803,
    NewPasswordField = 804,
    LevelRequestField = 806,
    LevelSpareField = 819,
    InternalUserField = 821,
    VipHostField = 837,
    MobileField = 860,
    InternetAddressField = 891,
    LevelSecondSpareField = 4201,
};

enum SignUpField {
    NameField = 801,
    SexField = 862,
    EmailField = 863,
    DocumentNumberField = 4224,
    AccountField = 4230,
    DocumentTypeField = 4231,
    BirthdayField = 4232,
    PostcodeField = 4233,
    AddressField = 4234,
    OfficePhoneField = 4235,
    HomePhoneField = 4236,
    FaxField = 4237,
    EducationField = 4238,
};

enum LevelField { LevelCodeField = 807, LevelNameField = 808, LevelRightsField = 809, Level2UserField = 833, Level2PassField = 834 };

enum AuthenticationField { RightsField = 807 };

// Read RowKindField first, since it decides what 809 and 836 hold: in a DictionaryRow a power's
// code and name, in a product's row its name and power codes.
enum ProductField {
    RowKindField = 856,
    ProductNameField = 809,
    PowerCodesField = 836,
    BeginDateField = 896,
    EndDateField = 897,
    PowerCodeField = 809, // this and the next in a row of the dictionary
    PowerNameField = 836,
};
enum ProductRowKind { InvalidProductRow = 0, ValidProductRow = 1, DictionaryRow = -1001 };

// Personal users are a range, 32 to 36, of which only the ends have names.
enum SessionKind { RegisteredUser = 28, InternalUser = 29, FirstPersonalUser = 32, LastPersonalUser = 36 };

} // namespace broker
